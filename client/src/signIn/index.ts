export {
  MIN_PASSWORD_LENGTH,
  newAccountName,
  PASSWORD_RULES,
  SIGN_IN_CODE_LENGTH,
  signInCodeIn,
  suggestEmailCorrection,
  withLatinDigits,
} from './formRules';
export {
  hostMatchesPasskeyRpId,
  type PasskeyOfferFacts,
  passkeyOfferDismissedKey,
  shouldOfferPasskey,
} from './passkeyRules';
export { signupRequiresEmailVerification } from './signupPolicy';
