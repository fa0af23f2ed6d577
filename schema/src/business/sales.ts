/*
 * Describes what a sales workspace returns: businesses with their payment methods, phone lines and
 * setup progress, and a pipeline of contacts, stages, sales and products. The payment, line and
 * readiness schemas are nested in the business summary, which in turn is nested in the workspace
 * status, so one malformed entry fails the parse of the whole status. Many fields use v.nullish
 * and accept both null and a missing key, whereas v.nullable fields must be present.
 */
import * as v from 'valibot';
import { number } from '../shared/fields';

/**
 * Used for the payment configuration and for each card setup. The mode does not say whether keys
 * exist for it; separate fields report that.
 */
const PaymentMode = v.picklist(['test', 'live']);

/**
 * Only the bank's name and the beneficiary are required. Either account number may be null or
 * missing, so a display must cope with having just one of them, or neither.
 */
export const SalesBankAccountSchema = v.object({
  id: v.optional(v.string()),
  bankName: v.string(),
  beneficiary: v.string(),
  account: v.nullish(v.string()),
  clabe: v.nullish(v.string()),
  currency: v.nullish(v.string()),
  notes: v.nullish(v.string()),
});
export type SalesBankAccount = v.InferInput<typeof SalesBankAccountSchema>;

/** Payment methods. Secrets are never returned, only whether they are set, and a masked value. */
export const SalesPaymentConfigSchema = v.object({
  mode: PaymentMode,
  stripe: v.object({
    enabled: v.boolean(),
    testPk: v.nullish(v.string()),
    livePk: v.nullish(v.string()),
    hasTestSk: v.optional(v.boolean()),
    hasLiveSk: v.optional(v.boolean()),
    testSkMask: v.nullish(v.string()),
    liveSkMask: v.nullish(v.string()),
    hasTestWebhookSecret: v.optional(v.boolean()),
    hasLiveWebhookSecret: v.optional(v.boolean()),
    testWebhookSecretMask: v.nullish(v.string()),
    liveWebhookSecretMask: v.nullish(v.string()),
  }),
  paypal: v.object({
    enabled: v.boolean(),
    appName: v.nullish(v.string()),
    testClientId: v.nullish(v.string()),
    liveClientId: v.nullish(v.string()),
    hasTestSecret: v.optional(v.boolean()),
    hasLiveSecret: v.optional(v.boolean()),
    testSecretMask: v.nullish(v.string()),
    liveSecretMask: v.nullish(v.string()),
    testWebhookId: v.nullish(v.string()),
    liveWebhookId: v.nullish(v.string()),
  }),
  mercadopago: v.optional(
    v.object({
      enabled: v.boolean(),
      testPublicKey: v.nullish(v.string()),
      livePublicKey: v.nullish(v.string()),
      hasTestToken: v.optional(v.boolean()),
      hasLiveToken: v.optional(v.boolean()),
      testTokenMask: v.nullish(v.string()),
      liveTokenMask: v.nullish(v.string()),
    }),
  ),
  transfer: v.object({ enabled: v.boolean(), bankAccounts: v.array(SalesBankAccountSchema) }),
});
/**
 * One mode covers all methods, while each has its own enabled flag. mercadopago may be missing
 * altogether and needs a check before its flag is read; the other methods are always present. The
 * flags for stored secrets are optional as well, and a missing flag is not the same as false.
 */
export type SalesPaymentConfig = v.InferInput<typeof SalesPaymentConfigSchema>;

/** A phone number that several businesses can share. */
export const SalesWhatsappLineSchema = v.object({
  id: v.string(),
  label: v.nullish(v.string()),
  phone: v.nullish(v.string()),
  type: v.string(),
  asignada: v.boolean(),
  negocios: v.optional(number),
});
/**
 * negocios may be missing, which does not mean 0. The type is an open string, so code that
 * branches on it needs a default case.
 */
export type SalesWhatsappLine = v.InferInput<typeof SalesWhatsappLineSchema>;

/**
 * Shared by stripe and paypal in the readiness result. hasLive and hasTest are reported separately
 * from mode, so a business in 'live' mode can still have hasLive set to false.
 */
const CardSetup = v.object({
  complete: v.boolean(),
  mode: PaymentMode,
  enabled: v.boolean(),
  hasLive: v.boolean(),
  hasTest: v.boolean(),
});

/** Completed setup steps of a business. */
export const SalesSetupReadinessSchema = v.object({
  business: v.object({ complete: v.boolean(), hasLegalProfile: v.boolean() }),
  logo: v.object({ complete: v.boolean(), logoUrl: v.nullable(v.string()) }),
  stripe: CardSetup,
  paypal: CardSetup,
  bankTransfer: v.object({ complete: v.boolean(), enabled: v.boolean(), count: number }),
  whatsapp: v.object({
    complete: v.boolean(),
    advisorPhone: v.nullable(v.string()),
    assignedLinesCount: number,
    availableLinesCount: number,
  }),
  catalog: v.object({
    complete: v.boolean(),
    productsCount: number,
    quoteTemplatesCount: number,
    checkoutConfigsCount: number,
  }),
  completedCount: number,
  totalSteps: number,
  nextRecommendedSteps: v.array(v.string()),
});
/**
 * completedCount and totalSteps are supplied by the producer and not derived from the complete
 * flags here. A step added to the schema therefore needs matching changes where those numbers are
 * computed. For a progress bar, 3 of 6 steps give 50%.
 */
export type SalesSetupReadiness = v.InferInput<typeof SalesSetupReadinessSchema>;

/**
 * Contact and legal details must be present but may be null; only the id, name and primaryColor
 * are certain to be text. whatsappLines here belongs to the business, apart from the workspace's
 * availableWhatsappLines.
 */
export const SalesBusinessSummarySchema = v.object({
  id: v.string(),
  name: v.string(),
  logo: v.nullable(v.string()),
  legalName: v.nullable(v.string()),
  address: v.nullable(v.string()),
  phone: v.nullable(v.string()),
  contactEmail: v.nullable(v.string()),
  taxId: v.nullable(v.string()),
  website: v.nullable(v.string()),
  whatsappAsesor: v.nullable(v.string()),
  primaryColor: v.string(),
  paymentConfig: SalesPaymentConfigSchema,
  whatsappLines: v.array(SalesWhatsappLineSchema),
  readiness: SalesSetupReadinessSchema,
});
export type SalesBusinessSummary = v.InferInput<typeof SalesBusinessSummarySchema>;

/** The businesses of a bot, and the address for further settings. */
export const SalesWorkspaceStatusSchema = v.object({
  connected: v.boolean(),
  mcpEndpoint: v.nullable(v.string()),
  brenholtOfficesUrl: v.string(),
  openUrl: v.string(),
  whatsappSetupUrl: v.string(),
  hasBusiness: v.boolean(),
  activeBusinessId: v.nullable(v.string()),
  businesses: v.array(SalesBusinessSummarySchema),
  availableWhatsappLines: v.array(SalesWhatsappLineSchema),
  error: v.nullish(v.string()),
});
/**
 * activeBusinessId may be null and is not checked against businesses, so a lookup by it can find
 * nothing. error can accompany an otherwise complete status, because the other fields stay
 * required.
 */
export type SalesWorkspaceStatus = v.InferInput<typeof SalesWorkspaceStatusSchema>;

/**
 * Includes the number of contacts in the stage. The stage inside a contact is a smaller shape
 * without count, so the two are not interchangeable.
 */
export const SalesStageSchema = v.object({
  id: v.string(),
  name: v.string(),
  color: v.nullish(v.string()),
  count: number,
});
export type SalesStage = v.InferInput<typeof SalesStageSchema>;

export const SalesContactOptionSchema = v.object({
  id: v.string(),
  name: v.string(),
  email: v.nullish(v.string()),
  phone: v.nullish(v.string()),
  company: v.nullish(v.string()),
  type: v.string(),
  stage: v.nullish(v.object({ id: v.string(), name: v.string(), color: v.nullish(v.string()) })),
  assignedToName: v.nullish(v.string()),
  updatedAt: v.nullish(v.string()),
  businessName: v.nullish(v.string()),
});
export type SalesContactOption = v.InferInput<typeof SalesContactOptionSchema>;

/**
 * The contact is a reduced copy, with no type or stage. Amounts come with their own currency, so
 * totals of several sales must be kept apart by currency. interval and nextDueDate may be absent,
 * and code that handles recurring sales must allow for that.
 */
export const SalesRecordSummarySchema = v.object({
  id: v.string(),
  productName: v.string(),
  status: v.string(),
  billingType: v.string(),
  totalAmount: number,
  currency: v.string(),
  interval: v.nullish(v.string()),
  startDate: v.nullish(v.string()),
  nextDueDate: v.nullish(v.string()),
  businessId: v.nullish(v.string()),
  businessName: v.nullish(v.string()),
  contact: v.object({
    id: v.string(),
    name: v.string(),
    email: v.nullish(v.string()),
    phone: v.nullish(v.string()),
  }),
});
export type SalesRecordSummary = v.InferInput<typeof SalesRecordSummarySchema>;

export const SalesContactNoteSchema = v.object({
  id: v.string(),
  content: v.string(),
  createdAt: v.string(),
  authorName: v.nullish(v.string()),
});
export type SalesContactNote = v.InferInput<typeof SalesContactNoteSchema>;

/**
 * The counters and the lists are separate data: the schema does not tie activeSalesCount to the
 * length of sales, nor the number of prospects to recentContacts. Figures for display should come
 * from kpis and not from counting entries.
 */
export const SalesPipelineOverviewSchema = v.object({
  kpis: v.object({
    prospects: number,
    clients: number,
    newProspectsMonth: number,
    newClientsMonth: number,
    openQuotesCount: number,
    openQuotesTotal: number,
    activeSalesCount: number,
    mrr: number,
  }),
  stages: v.array(SalesStageSchema),
  recentContacts: v.array(SalesContactOptionSchema),
  sales: v.array(SalesRecordSummarySchema),
});
export type SalesPipelineOverview = v.InferInput<typeof SalesPipelineOverviewSchema>;

/**
 * defaultAmount is a string, while totalAmount of a sale is a number. Convert it before
 * calculating, or '100' + 50 becomes '10050'.
 */
export const SalesProductOptionSchema = v.object({
  id: v.string(),
  name: v.string(),
  description: v.nullish(v.string()),
  defaultAmount: v.string(),
  currency: v.string(),
  billingType: v.nullish(v.string()),
});
export type SalesProductOption = v.InferInput<typeof SalesProductOptionSchema>;
