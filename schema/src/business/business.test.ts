/*
 * Checks the schemas and helpers of the business folder against small inputs with known results.
 * One table maps attachment types to viewers, another lists inputs that a schema must accept and
 * inputs that it must refuse. Its rows extend the base objects `template` and `change`, which
 * leave out the field that the row supplies. The other tests cover size arithmetic, defaults, and
 * which fields parsing keeps or drops.
 */
import * as v from 'valibot';
import { base64DecodedLength } from './base64Size';
import {
  CameraCapabilitiesSchema,
  CameraSettingsUpdateInputSchema,
  DEFAULT_CAMERA_CAPABILITIES,
  DEFAULT_CAMERA_SETTINGS,
} from './cameraBody';
import { AdsUpdateCampaignInputSchema } from './googleAds';
import { mailAttachmentKind } from './mail';
import { MarketingBoardInputSchema } from './marketingBoard';
import { InboxCreateTemplateInputSchema, InboxTemplateValuesSchema } from './messagingInbox';
import { MetaMutateCampaignInputSchema, MetaTargetingSchema } from './metaAdsChanges';
import { SalesPaymentConfigSchema } from './sales';
import {
  SALES_INVOICE_PDF_MAX_BYTES,
  SalesInvoiceIdSchema,
  SalesInvoicePdfSchema,
} from './salesDocuments';
import { SalesPaymentPlanSchema } from './salesQuotes';

test('the size of base64 data is computed from its length', () => {
  const texts = ['', 'QQ==', 'QUI=', 'QUJD', 'QUJDRA', '=', '==', 'QUJD\n'];
  // Six characters without padding give floor(6 * 3 / 4) = 4, and a final line break counts as a
  // character: floor(5 * 3 / 4) = 3. Texts of padding alone give 0, not a negative size.
  expect(texts.map(base64DecodedLength)).toEqual([0, 1, 2, 3, 4, 0, 0, 3]);
  const isTaken = (length: number, end = '') =>
    v.is(SalesInvoicePdfSchema, { filename: 'a.pdf', contentBase64: 'A'.repeat(length) + end });
  // Longest text that still fits: floor(3n / 4) <= max holds up to n = floor((4 * max + 3) / 3).
  // With a max of 3 that is 5, since 5 characters give 3 bytes and 6 give 4. Adding '==' keeps the
  // size, because padding is subtracted first.
  const full = Math.floor((SALES_INVOICE_PDF_MAX_BYTES * 4 + 3) / 3);
  expect([isTaken(full), isTaken(full + 1), isTaken(full, '==')]).toEqual([true, false, true]);
});

test.each([
  ['Application/PDF; name=a.pdf', '', 'pdf'],
  ['image/png', '', 'image'],
  ['image/svg+xml', '', 'other'],
  ['application/atom+xml', '', 'text'],
  ['application/octet-stream', 'Feed.XML ', 'text'],
  ['text/html', '', 'text'],
  ['video/mp4', 'a.mp4', 'other'],
])('an attachment of type "%s" named "%s" is shown as %s', (type, name, kind) => {
  expect(mailAttachmentKind(type, name)).toBe(kind);
});

test('camera settings have defaults, and an update contains only changed fields', () => {
  expect(DEFAULT_CAMERA_SETTINGS).toMatchObject({
    wakeWord: 'jade',
    wakeVariants: ['jade', 'oye jade', 'hola jade', 'hey jade', 'rizu', 'wemblet'],
    motionCooldownSeconds: 25,
    speakerVolume: 0.9,
    voiceChannel: 'camera',
  });
  // Keeps the handwritten constant in step with the defaults in the schema.
  expect(v.parse(CameraCapabilitiesSchema, {})).toEqual(DEFAULT_CAMERA_CAPABILITIES);
  const update = { botId: 'b', deviceId: 'd', settings: { muted: true } };
  // The update must come back unchanged: with defaults filled in, a change of `muted` would also
  // carry values such as speakerVolume 0.9.
  expect(v.parse(CameraSettingsUpdateInputSchema, update)).toEqual(update);
});

const template = { botId: 'b', lineId: 'l', language: 'es', category: 'utility', body: 'Hi' };
const change = { botId: 'b', businessId: 's', connectionId: 'c', campaignId: '1' };
const payments = {
  mode: 'test',
  stripe: { enabled: false, testSk: 'secret' },
  paypal: { enabled: false },
  transfer: { enabled: false, bankAccounts: [] },
};

test.each<[string, v.GenericSchema, unknown[], unknown[]]>([
  [
    'a message template',
    InboxCreateTemplateInputSchema,
    [{ ...template, name: ' order_update ' }],
    [
      { ...template, name: 'Order-Update' },
      { ...template, name: 'a', category: 'other' },
    ],
  ],
  [
    'the values of a template',
    InboxTemplateValuesSchema,
    [{}, { name: '' }],
    [{ '': 'a' }, { ['n'.repeat(61)]: 'a' }, { name: 'a'.repeat(1001) }, { name: 1 }, ['a'], null],
  ],
  [
    'a change of a campaign',
    AdsUpdateCampaignInputSchema,
    [
      { ...change, operation: 'pause' },
      { ...change, operation: 'update_details', budget: '5' },
    ],
    [
      { ...change, operation: 'enable', confirmed: false },
      { ...change, operation: 'clone' },
    ],
  ],
  [
    'a change of a campaign on the other platform',
    MetaMutateCampaignInputSchema,
    [{ ...change, operation: 'update', spendCapMinor: 0 }],
    [{ ...change, operation: 'delete' }],
  ],
  [
    'whom an ad reaches',
    MetaTargetingSchema,
    [{ ageMin: 40, ageMax: 20, countries: ['es'], genders: [1, 2] }],
    [{ ageMin: 12 }, { countries: ['ESP'] }, { genders: [3] }],
  ],
  ['the days of a board', MarketingBoardInputSchema, [{ botId: 'b' }], [{ botId: 'b', days: 6 }]],
  ['the id of an invoice', SalesInvoiceIdSchema, ['INV_2024-0001'], ['INV.0001', 'INV0001']],
  [
    'a payment plan',
    SalesPaymentPlanSchema,
    [null, { type: 'free' }],
    [{ type: 'installments', interval: 'yearly' }],
  ],
])('%s is checked', (_, schema, taken, refused) => {
  const isTaken = (value: unknown) => v.is(schema, value);
  // Filtering leaves the inputs with the wrong result, so a failure prints them instead of a bare
  // true or false.
  expect(taken.filter((value) => !isTaken(value))).toEqual([]);
  expect(refused.filter(isTaken)).toEqual([]);
});

// Valibot's plain `v.record` skips keys such as `constructor` and `prototype`, which would lose
// these two variables without an error.
test('a variable of a template may have the name of a built-in property', () => {
  const values = { constructor: 'Ana', prototype: 'B2' };
  expect(v.parse(InboxTemplateValuesSchema, values)).toEqual(values);
});

// `v.parse` throws on invalid input, so this also shows that the extra `testSk` is removed and
// doesn't make the configuration invalid.
test('unknown fields with secrets are dropped', () => {
  expect(JSON.stringify(v.parse(SalesPaymentConfigSchema, payments))).not.toContain('secret');
});
