/*
 * Renders the input rows for a vault item's draft, with a different set for each kind of item.
 * `KindFields` picks the set by `kind` and passes on the remaining props. The typed text lives in
 * `draft`, and an edit goes up as a function from the current draft to the properties it changes,
 * so the only state kept here is whether a card number was left wrong. Fields with secrets
 * register in `inputs` by position and report the end of their editing, which is what a closing
 * sheet needs in order to clear them and wait for the result.
 */
import {
  type BillingChoice,
  cardRows,
  isWrongCardNumber,
  type ReadableVaultItem,
  typedCardBrand,
  type VaultDraft,
} from '@wemblix/client/vault';
import { wordFor } from '@wemblix/i18n';
import { SAMPLE_API_URL, SAMPLE_SITE_URL } from '@wemblix/schema/shared';
import type { ContactFields, VaultKind } from '@wemblix/schema/vault';
import { useState } from 'react';
import { Text, type TextInputProps } from 'react-native';

import { useI18n } from '../appearance/language';
import { useTheme } from '../appearance/theme';
import { reportsEndOfEditing } from '../ui/endEditing';
import { leadsToNextField } from '../ui/formField';
import { MenuPicker } from '../ui/menuPicker';
import { secretInput } from '../ui/secretInput';
import { SettingsGroup } from '../ui/settingsRows';
import { FieldPair, FieldRow } from './fieldRow';
import { LoginFieldsEditor } from './loginFieldsEditor';
import type { SecretInputs } from './secretSheetClose';

interface KindFieldsProps {
  draft: VaultDraft;
  /**
   * Takes a function, not the changed values, so that an edit can build on the draft it is applied
   * to. `fields` and `contact` depend on this: they are replaced as a whole, and a copy from an
   * earlier render would drop edits made in between.
   */
  onChange: (change: (draft: VaultDraft) => Partial<VaultDraft>) => void;
  /** Omitted for a new item. */
  item?: ReadableVaultItem;
  /** True if no other fields follow. */
  ask?: boolean;
  /**
   * Choices for the billing address of a card. If there are none, the card has no picker at all.
   */
  contacts: readonly BillingChoice[];
  editable: boolean;
  /**
   * A card uses position 0 for its number and 1 for its security code, a single value uses 0, and
   * a login uses one position for each of its fields.
   */
  inputs: SecretInputs;
  /**
   * Receives the text that a secret field ends with. An empty text matters too:
   * `useSecretSheetClose` has an `endEditing` that takes it as the sign that a field was cleared.
   */
  onEndEditing: (text: string) => void;
  /**
   * Called from the keyboard, by the last field of a login, an API key or a variable. Cards and
   * contacts don't call it.
   */
  onSubmit: () => void;
}

/** The fields of an item of this kind. */
export function KindFields({ kind, ...props }: KindFieldsProps & { kind: VaultKind }) {
  // A kind without a case of its own is treated as a variable: a name and one secret value.
  switch (kind) {
    case 'login':
      return <LoginFields {...props} />;
    case 'card':
      return <CardFields {...props} />;
    case 'contact':
      return <ContactGroup {...props} />;
    case 'api_key':
      return <ApiKeyFields {...props} />;
    default:
      return <VariableFields {...props} />;
  }
}

/**
 * Edits `draft.origin` for logins and API keys alike. Both show it only while the item is new.
 */
function SiteRow({
  draft,
  onChange,
  editable,
  placeholder,
}: KindFieldsProps & { placeholder: string }) {
  const { t } = useI18n();
  return (
    <FieldRow
      label={t('Site')}
      placeholder={placeholder}
      autoCapitalize="none"
      keyboardType="url"
      textContentType="URL"
      editable={editable}
      value={draft.origin}
      onChangeText={(origin) => onChange(() => ({ origin }))}
    />
  );
}

function LoginFields(props: KindFieldsProps) {
  // The editor knows nothing about drafts, only about a list of fields. So its change of the list
  // is wrapped in a change of the draft, and the props it shares with this component are passed on
  // as `editor`.
  const { draft, onChange, item, ...editor } = props;
  return (
    <>
      {!item && (
        <SettingsGroup>
          <SiteRow {...props} placeholder={SAMPLE_SITE_URL} />
        </SettingsGroup>
      )}
      <LoginFieldsEditor
        {...editor}
        fields={draft.fields}
        onChange={(change) => onChange(({ fields }) => ({ fields: change(fields) }))}
      />
    </>
  );
}

function CardFields(props: KindFieldsProps) {
  const { draft, onChange, item, ask, contacts, editable, inputs, onEndEditing } = props;
  const { t } = useI18n();
  const { native } = useTheme();
  // Undefined for a new item, whose number field then has no placeholder. For a saved card, the
  // number from its preview appears as the placeholder while the draft's number is empty.
  const card = item?.preview?.card;
  const brand = typedCardBrand(draft.number);
  /** Reported only once the user has left the field, and then until it is corrected. */
  const [wasLeftWrong, setLeftWrong] = useState(false);
  // Judges the reported text, then passes it on, because the sheet also has to learn that this
  // field has ended its editing. The flag changes only here: a number that was left wrong, then
  // corrected, then mistyped again shows its error at once, without leaving the field a second
  // time.
  const endNumber = (text: string) => {
    setLeftWrong(isWrongCardNumber(text));
    onEndEditing(text);
  };
  // Only the number and the security code have a ref from `inputs`, so releasing the inputs clears
  // these two and leaves the expiry and the name alone. With `ask`, the name doesn't lead to a
  // next field, as it is the last one to type in.
  return (
    <SettingsGroup
      error={
        wasLeftWrong && isWrongCardNumber(draft.number) ? t('Check the card number') : undefined
      }
    >
      <FieldRow
        ref={inputs.at(0)}
        {...leadsToNextField}
        {...reportsEndOfEditing(endNumber)}
        label={t('Card number')}
        placeholder={card && cardRows(card).number}
        keyboardType="number-pad"
        textContentType="creditCardNumber"
        autoComplete="cc-number"
        editable={editable}
        value={draft.number}
        onChangeText={(number) => onChange(() => ({ number }))}
        trailing={brand && <Text style={{ color: native.secondaryLabel }}>{brand}</Text>}
      />
      <FieldPair>
        <FieldRow
          {...leadsToNextField}
          label={t('Expiry')}
          placeholder={t('MM/YY')}
          keyboardType="number-pad"
          autoComplete="cc-exp"
          editable={editable}
          value={draft.expiry}
          onChangeText={(expiry) => onChange(() => ({ expiry }))}
        />
        <FieldRow
          ref={inputs.at(1)}
          {...leadsToNextField}
          {...reportsEndOfEditing(onEndEditing)}
          label={t('Security code')}
          secureTextEntry
          keyboardType="number-pad"
          textContentType="none"
          autoComplete="cc-csc"
          editable={editable}
          value={draft.cvc}
          onChangeText={(cvc) => onChange(() => ({ cvc }))}
        />
      </FieldPair>
      <FieldRow
        {...(!ask && leadsToNextField)}
        label={t('Name on card')}
        autoCapitalize="words"
        textContentType="name"
        autoComplete="cc-name"
        editable={editable}
        value={draft.cardName}
        onChangeText={(cardName) => onChange(() => ({ cardName }))}
      />
      {contacts.length > 0 && (
        <MenuPicker
          label={t('Billing address')}
          choices={[{ key: '', label: t('None') }, ...contacts]}
          value={draft.billing}
          disabled={!editable}
          onChange={(billing) => onChange(() => ({ billing }))}
        />
      )}
    </SettingsGroup>
  );
}

/**
 * Without `as const`, the type would widen to `string`, which `TextInputProps` doesn't accept for
 * `autoCapitalize`.
 */
const WORDS = { autoCapitalize: 'words' } as const;
/**
 * Keyboard and autofill hints by contact field. The `Record` type requires an entry for every key
 * of `ContactFields`, so a field added to the schema doesn't compile until it has one here.
 */
const CONTACT_TRAITS: Record<keyof ContactFields, TextInputProps> = {
  name: { ...WORDS, textContentType: 'name', autoComplete: 'name' },
  line1: { ...WORDS, textContentType: 'streetAddressLine1', autoComplete: 'address-line1' },
  line2: { ...WORDS, textContentType: 'streetAddressLine2', autoComplete: 'address-line2' },
  city: { ...WORDS, textContentType: 'addressCity' },
  region: { ...WORDS, textContentType: 'addressState' },
  postalCode: {
    autoCapitalize: 'characters',
    textContentType: 'postalCode',
    autoComplete: 'postal-code',
  },
  country: { ...WORDS, textContentType: 'countryName' },
  phone: {
    ...WORDS,
    keyboardType: 'phone-pad',
    textContentType: 'telephoneNumber',
    autoComplete: 'tel',
  },
  email: {
    autoCapitalize: 'none',
    keyboardType: 'email-address',
    textContentType: 'emailAddress',
    autoComplete: 'email',
  },
};

/**
 * Contact fields have no refs in `inputs` and don't report the end of their editing, unlike the
 * secret fields of the other kinds.
 */
function ContactGroup({ draft, onChange, ask, editable }: KindFieldsProps) {
  const { t } = useI18n();
  // Builds the row for one key of `draft.contact`. The current contact is spread before the typed
  // text, so typing a city keeps the name. The email comes last and therefore is the only row that
  // `ask` stops from leading to a next field.
  const row = (field: keyof ContactFields, label: string) => (
    <FieldRow
      {...((field !== 'email' || !ask) && leadsToNextField)}
      {...CONTACT_TRAITS[field]}
      label={label}
      editable={editable}
      value={draft.contact[field]}
      onChangeText={(typed) =>
        onChange(({ contact }) => ({ contact: { ...contact, [field]: typed } }))
      }
    />
  );
  return (
    <SettingsGroup>
      {row('name', t('Full name'))}
      {row('line1', t('Address'))}
      {row('line2', t('Address line 2'))}
      <FieldPair>
        {row('city', t('City'))}
        {row('region', t('State or region'))}
      </FieldPair>
      <FieldPair>
        {row('postalCode', t('ZIP or postal code'))}
        {row('country', t('Country'))}
      </FieldPair>
      {row('phone', t('Phone'))}
      {row('email', t('Email'))}
    </SettingsGroup>
  );
}

/**
 * The single secret of an API key or a variable. The dots have a fixed length, so they reveal
 * nothing about the saved value, and they appear only while `draft.value` is empty. It is the last
 * field of its group, so the return key submits.
 */
function ValueField(props: KindFieldsProps) {
  const { draft, onChange, item, editable, inputs, onEndEditing, onSubmit } = props;
  const { t } = useI18n();
  return (
    <FieldRow
      ref={inputs.at(0)}
      {...secretInput}
      {...reportsEndOfEditing(onEndEditing)}
      label={t('Value')}
      placeholder={item && '••••••••'}
      editable={editable}
      returnKeyType="done"
      onSubmitEditing={onSubmit}
      value={draft.value}
      onChangeText={(value) => onChange(() => ({ value }))}
    />
  );
}

function ApiKeyFields(props: KindFieldsProps) {
  const { draft, onChange, item, editable } = props;
  const { t } = useI18n();
  // Site and type can be chosen only when the key is created. Afterwards, just its value can be
  // replaced.
  if (item)
    return (
      <SettingsGroup>
        <ValueField {...props} />
      </SettingsGroup>
    );
  // The keys must be valid values of `VaultDraft['apiAuth']`: the choice is cast to that type
  // below, so the compiler wouldn't notice a wrong one.
  const types = [
    { key: 'bearer', label: t('Bearer token') },
    { key: 'header', label: t('Custom header') },
    { key: 'basic', label: t('Basic auth') },
  ];
  // A custom header also asks for its name and basic auth for a username, while a bearer token
  // needs neither. Changing the type reports only `apiAuth`, so a header name typed earlier isn't
  // cleared by the switch.
  return (
    <SettingsGroup>
      <SiteRow {...props} placeholder={SAMPLE_API_URL} />
      <MenuPicker
        label={t('Type')}
        choices={types}
        value={draft.apiAuth}
        disabled={!editable}
        onChange={(apiAuth) => onChange(() => ({ apiAuth: apiAuth as VaultDraft['apiAuth'] }))}
      />
      {draft.apiAuth === 'header' && (
        <FieldRow
          label={t('Header name')}
          placeholder="X-Api-Key"
          autoCapitalize="none"
          editable={editable}
          value={draft.headerName}
          onChangeText={(headerName) => onChange(() => ({ headerName }))}
        />
      )}
      {draft.apiAuth === 'basic' && (
        <FieldRow
          label={t('Username')}
          autoCapitalize="none"
          editable={editable}
          value={draft.basicUsername}
          onChangeText={(basicUsername) => onChange(() => ({ basicUsername }))}
        />
      )}
      <ValueField {...props} />
    </SettingsGroup>
  );
}

/**
 * The name can be typed only for a new variable. It is stored in upper case whatever the keyboard
 * delivers: typing `deploy_token` puts `DEPLOY_TOKEN` into the draft.
 */
function VariableFields(props: KindFieldsProps) {
  const { draft, onChange, item, editable } = props;
  const { locale } = useI18n();
  return (
    <SettingsGroup>
      {!item && (
        <FieldRow
          label={wordFor('nameOfThing', locale)}
          placeholder="DEPLOY_TOKEN"
          autoCapitalize="characters"
          // Without suggestions: keyboards would insert the word again when its letters change.
          keyboardType="visible-password"
          editable={editable}
          value={draft.variable}
          onChangeText={(typed) => onChange(() => ({ variable: typed.toUpperCase() }))}
        />
      )}
      <ValueField {...props} />
    </SettingsGroup>
  );
}
