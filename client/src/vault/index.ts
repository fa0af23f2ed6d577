export {
  confirmIdentityOnDevice,
  type IdentityAnswer,
  type IdentityCollaborators,
  type IdentityMethod,
  type IdentityPromptKind,
  NEW_CODE,
} from './confirmIdentity';
export { loginFieldTraits, type SecretFieldTraits, secretFieldTraits } from './fieldTraits';
export {
  apiAuth,
  cardValue,
  contactValue,
  draftDestination,
  draftProblem,
  draftSave,
  draftSecrets,
  draftValue,
  emptyDraft,
  isWrongCardNumber,
  itemDestination,
  itemDraft,
  type LoginDraftField,
  secretsAreBack,
  typedCardBrand,
  typedSecrets,
  type VaultDraft,
  type VaultSave,
  valueStarted,
  variableName,
  withoutSecrets,
} from './itemDraft';
export {
  type BillingChoice,
  billingChoices,
  filterVaultItems,
  VAULT_SEARCH_MIN_ITEMS,
  vaultKindsPresent,
  withItem,
} from './itemList';
export { knownSecret, revealedRows, type VaultItemRow, vaultItemRows } from './itemRows';
export {
  cardRows,
  editableKind,
  itemKind,
  type ReadableVaultItem,
  readableItem,
  secretDestinationLabel,
  siteHost,
  vaultItemSubtitle,
  vaultItemTitle,
  vaultKindLabel,
  vaultKindSymbol,
} from './vaultItem';
