/*
 * Describes sales quotes at several levels of detail, from a short lookup result and a list
 * summary to the full quote with items, taxes, payment plan and template design. The detail schema
 * spreads the entries of the summary, so a field added to the summary becomes part of the detail
 * too. Quote totals are strings, whereas item prices and tax rates are numbers, so calculations
 * have to convert between them. Fields are checked one by one, and amounts aren't compared with
 * each other.
 */
import * as v from 'valibot';
import { integer, number } from '../shared/fields';
import { Interval, Named, TaxType } from './salesTerms';

/** Whether a discount is applied before or after tax. @internal */
export const SalesDiscountType = v.picklist(['none', 'before_tax', 'after_tax']);
/**
 * Shared by the document content and the template design, so both accept the same modes.
 */
const SignatureMode = v.picklist(['dual', 'single', 'none']);

export const SalesQuoteStatusSchema = v.picklist([
  'draft',
  'sent',
  'viewed',
  'accepted',
  'rejected',
  'expired',
  'converted',
]);
export type SalesQuoteStatus = v.InferInput<typeof SalesQuoteStatusSchema>;

/**
 * Used for both `blockOrder` and `hiddenBlocks` of a template design. Neither list has to be
 * complete or free of duplicates: ['items', 'items'] passes, so a renderer must decide what
 * happens to repeated blocks and to blocks that aren't listed.
 */
export const SalesQuoteBlockIdSchema = v.picklist([
  'header',
  'meta',
  'proposal',
  'scope',
  'items',
  'totals',
  'terms',
  'signatures',
  'footer',
]);
export type SalesQuoteBlockId = v.InferInput<typeof SalesQuoteBlockIdSchema>;

/** A tax can be included in the prices, or withheld by the customer. */
export const SalesTaxSchema = v.object({
  name: v.string(),
  rate: number,
  type: TaxType,
  isIncluded: v.optional(v.boolean()),
  isRetention: v.optional(v.boolean()),
});
/**
 * `type` decides whether `rate` is read as a percentage or as a fixed amount. The two flags have
 * no default, so a missing flag stays undefined and doesn't become false.
 */
export type SalesTax = v.InferInput<typeof SalesTaxSchema>;

/** Null if no payment terms are agreed. */
export const SalesPaymentPlanSchema = v.nullable(
  v.object({
    type: v.picklist(['single', 'installments', 'free']),
    installmentCount: v.optional(integer),
    interval: v.optional(v.picklist(['weekly', 'biweekly', 'monthly'])),
    downPayment: v.optional(number),
    firstDueDate: v.nullish(v.string()),
  }),
);
/**
 * Includes null, because the nullable wrapper is part of the schema. The quote detail also makes
 * the field optional, so readers meet a missing, a null or a filled plan.
 */
export type SalesPaymentPlan = v.InferInput<typeof SalesPaymentPlanSchema>;

/**
 * Sale statements use this schema for `condiciones` as well, so renaming a key here also changes
 * their format.
 */
export const SalesCommercialTermSchema = v.object({
  title: v.string(),
  description: v.string(),
});
export type SalesCommercialTerm = v.InferInput<typeof SalesCommercialTermSchema>;

/** Text sections of a quote document. */
export const SalesDocumentContentSchema = v.object({
  docTitle: v.optional(v.string()),
  proposalKicker: v.optional(v.string()),
  attentionTo: v.optional(v.string()),
  taxConditionText: v.optional(v.string()),
  scopeTitle: v.optional(v.string()),
  scopeItems: v.optional(v.array(v.string())),
  taxNote: v.optional(v.string()),
  showAmountInWords: v.optional(v.boolean()),
  commercialTermsTitle: v.optional(v.string()),
  commercialTerms: v.optional(v.array(SalesCommercialTermSchema)),
  fineprintLines: v.optional(v.array(v.string())),
  signatureMode: v.optional(SignatureMode),
  issuerNameText: v.optional(v.string()),
  issuerRoleText: v.optional(v.string()),
  signatureText: v.optional(v.string()),
  showFooterBar: v.optional(v.boolean()),
  footerTagline: v.optional(v.string()),
  footerText: v.optional(v.string()),
  showDiscountCountdown: v.optional(v.boolean()),
});
/**
 * Every key can be missing, so {} is valid content. Apart from `docTitle` and `attentionTo`, each
 * key also exists in SalesTemplateDesignSchema with the same type. Change such a key in both
 * schemas, or a text that is valid in a template may be rejected in a quote.
 */
export type SalesDocumentContent = v.InferInput<typeof SalesDocumentContentSchema>;

/** Design and default texts of quotes. */
export const SalesTemplateDesignSchema = v.object({
  accentColor: v.optional(v.string()),
  themeStyle: v.optional(v.picklist(['modern-executive', 'classic'])),
  primaryColor: v.optional(v.string()),
  fontFamily: v.optional(v.picklist(['carlito', 'sans', 'serif', 'mono', 'system'])),
  headerLayout: v.optional(v.picklist(['logo-left', 'logo-center', 'sin-logo'])),
  letterheadImageUrl: v.nullish(v.string()),
  pagePaddingMm: v.optional(number),
  borderStyle: v.optional(v.picklist(['none', 'accent-top', 'accent-frame'])),
  dividerStyle: v.optional(v.picklist(['soft', 'accent', 'none'])),
  showAccentRule: v.optional(v.boolean()),
  showBusinessInfo: v.optional(v.boolean()),
  showItemImages: v.optional(v.boolean()),
  showItemDescriptions: v.optional(v.boolean()),
  showAmountInWords: v.optional(v.boolean()),
  taxNote: v.optional(v.string()),
  showDiscountCountdown: v.optional(v.boolean()),
  taxConditionText: v.optional(v.string()),
  proposalKicker: v.optional(v.string()),
  showScope: v.optional(v.boolean()),
  scopeTitle: v.optional(v.string()),
  scopeItems: v.optional(v.array(v.string())),
  commercialTermsTitle: v.optional(v.string()),
  commercialTerms: v.optional(v.array(SalesCommercialTermSchema)),
  fineprintLines: v.optional(v.array(v.string())),
  signatureMode: v.optional(SignatureMode),
  issuerRoleText: v.optional(v.string()),
  issuerNameText: v.optional(v.string()),
  showFooterBar: v.optional(v.boolean()),
  footerTagline: v.optional(v.string()),
  footerText: v.optional(v.string()),
  signatureText: v.optional(v.string()),
  blockOrder: v.optional(v.array(SalesQuoteBlockIdSchema)),
  hiddenBlocks: v.optional(v.array(SalesQuoteBlockIdSchema)),
  sections: v.optional(
    v.object({
      description: v.boolean(),
      items: v.boolean(),
      totals: v.boolean(),
      terms: v.boolean(),
    }),
  ),
  labels: v.optional(v.object({ title: v.string() })),
});
/**
 * The top-level keys are optional, but a `sections` object needs all four flags: { totals: true }
 * alone fails. `labels` likewise needs its title. Colors are plain strings, and their format isn't
 * checked.
 */
export type SalesTemplateDesign = v.InferInput<typeof SalesTemplateDesignSchema>;

/**
 * `businessId` must be present, even if it is null. The values in `defaults` are unknown and pass
 * unchecked, so narrow them before use.
 */
export const SalesQuoteTemplateSchema = v.object({
  id: v.string(),
  name: v.string(),
  businessId: v.nullable(v.string()),
  isDefault: v.boolean(),
  design: SalesTemplateDesignSchema,
  defaults: v.optional(v.record(v.string(), v.unknown())),
});
export type SalesQuoteTemplate = v.InferInput<typeof SalesQuoteTemplateSchema>;

export const SalesQuoteItemTaxBreakdownSchema = v.object({
  taxLabel: v.string(),
  unitPriceWithoutTax: number,
  unitPriceWithTax: number,
  totalWithoutTax: number,
  totalWithTax: number,
});
export type SalesQuoteItemTaxBreakdown = v.InferInput<typeof SalesQuoteItemTaxBreakdownSchema>;

export const SalesQuoteItemSchema = v.object({
  id: v.optional(v.string()),
  productId: v.nullish(v.string()),
  name: v.string(),
  description: v.nullish(v.string()),
  imageUrl: v.nullish(v.string()),
  quantity: number,
  unitPrice: number,
  discountPercent: v.optional(number),
  discountAmount: v.optional(number),
  isOptional: v.optional(v.boolean()),
  sortOrder: v.optional(number),
  total: v.optional(v.string()),
  billingType: v.optional(v.picklist(['one_time', 'recurring'])),
  interval: v.nullish(Interval),
  includedPeriods: v.optional(number),
  initialPeriods: v.optional(number),
  startDate: v.nullish(v.string()),
  taxBreakdown: v.nullish(SalesQuoteItemTaxBreakdownSchema),
});
/**
 * Prices are numbers but `total` is an optional string, so convert it before adding. `billingType`
 * and `interval` are checked independently: a 'recurring' item without an interval still parses,
 * and code that calculates periods has to handle it.
 */
export type SalesQuoteItem = v.InferInput<typeof SalesQuoteItemSchema>;

/** A quote in a list. Amounts are decimal strings. */
export const SalesQuoteSummarySchema = v.object({
  id: v.string(),
  folio: v.string(),
  title: v.string(),
  status: SalesQuoteStatusSchema,
  currency: v.string(),
  total: v.string(),
  validUntil: v.nullable(v.string()),
  issuedAt: v.nullish(v.string()),
  createdAt: v.string(),
  updatedAt: v.optional(v.string()),
  business: Named,
  contact: v.object({
    id: v.string(),
    name: v.string(),
    email: v.nullish(v.string()),
    phone: v.nullish(v.string()),
    company: v.nullish(v.string()),
    type: v.optional(v.string()),
  }),
});
/**
 * `validUntil` must be present but can be null, while `issuedAt` can also be missing. Dates are
 * plain strings, and their format isn't checked here.
 */
export type SalesQuoteSummary = v.InferInput<typeof SalesQuoteSummarySchema>;

/** A quote found by its id, number (folio) or public token. */
export const SalesResolvedQuoteSchema = v.object({
  id: v.string(),
  folio: v.string(),
  title: v.string(),
  status: SalesQuoteStatusSchema,
  businessId: v.string(),
  businessName: v.string(),
  contactName: v.string(),
  publicToken: v.optional(v.string()),
});
/**
 * Flat name fields take the place of the nested `business` and `contact` objects of a summary, so
 * the two shapes aren't interchangeable. `publicToken` can be missing here but is required in the
 * detail.
 */
export type SalesResolvedQuote = v.InferInput<typeof SalesResolvedQuoteSchema>;

/** Business details printed on a quote. */
export const SalesBusinessDocInfoSchema = v.object({
  id: v.string(),
  name: v.string(),
  legalName: v.nullish(v.string()),
  logoUrl: v.nullish(v.string()),
  address: v.nullish(v.string()),
  phone: v.nullish(v.string()),
  contactEmail: v.nullish(v.string()),
  taxId: v.nullish(v.string()),
  website: v.nullish(v.string()),
  primaryColor: v.optional(v.string()),
});
export type SalesBusinessDocInfo = v.InferInput<typeof SalesBusinessDocInfoSchema>;

/**
 * Keys written after the spread would replace summary keys of the same name; at present none
 * overlap. Quote-level `discountPercent` and `discountAmount` are strings, but the item fields
 * with the same names are numbers. `template` carries its own design, and `documentContent` can be
 * missing or null.
 */
export const SalesQuoteDetailSchema = v.object({
  ...SalesQuoteSummarySchema.entries,
  templateId: v.nullable(v.string()),
  description: v.string(),
  terms: v.string(),
  internalNotes: v.nullish(v.string()),
  discountType: SalesDiscountType,
  discountPercent: v.string(),
  discountAmount: v.string(),
  taxes: v.array(SalesTaxSchema),
  showImages: v.boolean(),
  subtotal: v.string(),
  discountTotal: v.string(),
  taxTotal: v.string(),
  paymentPlan: v.optional(SalesPaymentPlanSchema),
  documentContent: v.nullish(SalesDocumentContentSchema),
  publicToken: v.string(),
  publicUrl: v.string(),
  items: v.array(SalesQuoteItemSchema),
  businessInfo: v.optional(SalesBusinessDocInfoSchema),
  assignedTo: v.nullish(Named),
  contactCompany: v.nullish(
    v.object({ id: v.string(), name: v.string(), domain: v.nullish(v.string()) }),
  ),
  staffPrincipalName: v.nullish(v.string()),
  template: v.nullish(
    v.object({ id: v.string(), name: v.string(), design: SalesTemplateDesignSchema }),
  ),
});
export type SalesQuoteDetail = v.InferInput<typeof SalesQuoteDetailSchema>;
