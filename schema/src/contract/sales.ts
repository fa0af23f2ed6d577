/*
 * Declares the sales procedures as an oRPC contract: schemas for what a caller sends and what
 * comes back, with no handler code and no state. A request is parsed against the input schema, and
 * the handler's result against the output schema, so a change here affects both sides. Every input
 * carries a botId, and most add a business or record id from an earlier reply, such as the id that
 * createBusiness returns. In updates, an optional field may be left out, while a nullish one may
 * also be sent as null. resolveQuote and getInvoicePdf can answer null, so callers must handle an
 * empty result as a normal reply.
 */
import { oc } from '@orpc/contract';
import * as v from 'valibot';
import {
  SalesBankAccountSchema,
  SalesContactNoteSchema,
  SalesContactOptionSchema,
  SalesPaymentConfigSchema,
  SalesPipelineOverviewSchema,
  SalesProductOptionSchema,
  SalesWorkspaceStatusSchema,
} from '../business/sales';
import {
  SalesCheckoutLinkSchema,
  SalesInvoiceDocumentSchema,
  SalesInvoiceIdSchema,
  SalesInvoicePdfSchema,
} from '../business/salesDocuments';
import {
  SalesDiscountType,
  SalesDocumentContentSchema,
  SalesPaymentPlanSchema,
  SalesQuoteDetailSchema,
  SalesQuoteItemSchema,
  SalesQuoteSummarySchema,
  SalesQuoteTemplateSchema,
  SalesResolvedQuoteSchema,
  SalesTaxSchema,
  SalesTemplateDesignSchema,
} from '../business/salesQuotes';
import { SalesSaleStatementResultSchema } from '../business/salesStatements';
import { Id, listOf, numberFrom, text, trimmedText, wholeNumber } from '../shared/fields';
import { ok } from './replies';

/** Id in the sales service. */
const RecordId = text(1, 120);
/**
 * Plain entries rather than a schema, so that inputs can spread them beside their own fields;
 * listTemplates and pipelineOverview pass them to v.object as they are. Here businessId is
 * required and has 1 to 120 characters. The list procedures that search across quotes, contacts,
 * products or checkouts declare businessId themselves as an optional string, because there it
 * narrows the result and may be absent. Making it optional here would loosen every write that
 * spreads these entries, including updatePaymentConfig and createCheckoutLink.
 */
const businessFields = { botId: Id, businessId: RecordId };
/**
 * Entries that address an existing quote, without its business. setQuoteStatus and sendQuoteEmail
 * spread them and add a status or a message. SaveQuoteInput does not use them, because its quoteId
 * is optional: without one, the call creates a quote.
 */
const quoteFields = { botId: Id, quoteId: RecordId };
/**
 * The same entries as a finished schema, for procedures that need nothing but the quote: getQuote,
 * duplicateQuote, deleteQuote and convertQuoteToSale. A field added here becomes part of the input
 * of these four together.
 */
const quoteInput = v.object(quoteFields);
/**
 * Reading, saving and duplicating a quote reply with the same full detail, so a client can replace
 * its copy from any of the three without a further getQuote. listQuotes sends the summary schema
 * instead, and resolveQuote has its own nullable shape.
 */
const quoteReply = v.object({ quote: SalesQuoteDetailSchema });
/**
 * Reply of sendQuoteEmail and convertQuoteToSale. Since ok is the literal true, a reply with ok
 * set to false fails output validation; a failure has to reach the caller as an error. The summary
 * may be absent, so callers need a text of their own to fall back on.
 */
const okWithSummary = v.object({ ok: v.literal(true), summary: v.optional(v.string()) });
/**
 * Shared by the filter of listContacts, where it is optional, and by createContact, where it is
 * required. A contact is thus created with one of the values that the list can filter by; another
 * string, such as 'lead', fails validation.
 */
const ContactType = v.picklist(['prospect', 'client']);

/** Payment methods including secrets, which error messages must not contain. */
const PaymentConfigInput = v.object({
  ...businessFields,
  mode: v.optional(v.picklist(['test', 'live'])),
  stripe: v.optional(
    v.object({
      enabled: v.optional(v.boolean()),
      testPk: v.nullish(v.string()),
      livePk: v.nullish(v.string()),
      testSk: v.nullish(v.string()),
      liveSk: v.nullish(v.string()),
      testWebhookSecret: v.nullish(v.string()),
      liveWebhookSecret: v.nullish(v.string()),
    }),
  ),
  paypal: v.optional(
    v.object({
      enabled: v.optional(v.boolean()),
      appName: v.nullish(v.string()),
      testClientId: v.nullish(v.string()),
      liveClientId: v.nullish(v.string()),
      testSecret: v.nullish(v.string()),
      liveSecret: v.nullish(v.string()),
      testWebhookId: v.nullish(v.string()),
      liveWebhookId: v.nullish(v.string()),
    }),
  ),
  transfer: v.optional(
    v.object({
      enabled: v.optional(v.boolean()),
      bankAccounts: v.optional(listOf(SalesBankAccountSchema, 0, 10)),
    }),
  ),
});

/** Creates a quote, or updates the one with the given id. */
const SaveQuoteInput = v.object({
  botId: Id,
  quoteId: v.optional(RecordId),
  businessId: RecordId,
  contactId: v.optional(v.string()),
  templateId: v.nullish(v.string()),
  title: text(0, 300),
  currency: text(0, 4),
  validUntil: v.nullish(v.string()),
  description: v.optional(text(0, 32_000)),
  terms: v.optional(text(0, 20_000)),
  internalNotes: v.nullish(text(0, 8000)),
  discountType: v.optional(SalesDiscountType),
  discountPercent: v.optional(numberFrom(0, 100)),
  discountAmount: v.optional(numberFrom(0)),
  taxes: v.optional(v.array(SalesTaxSchema)),
  showImages: v.optional(v.boolean()),
  paymentPlan: v.optional(SalesPaymentPlanSchema),
  documentContent: v.nullish(SalesDocumentContentSchema),
  items: listOf(SalesQuoteItemSchema, 0, 80),
});

/**
 * Prices are whole cents: a base price of 100 is the lowest accepted, which is 1.00 in a currency
 * with cents, while a promo price may go down to 1 or be null or absent. taxRate is a fraction
 * from 0 to 1, so 16 percent is sent as 0.16, and 16 is out of range; discountPercent of a quote,
 * in contrast, runs from 0 to 100. The enable flags and bank fields are independent of one another
 * in this schema: turning a method on does not make its details required.
 */
const CreateCheckoutLinkInput = v.object({
  ...businessFields,
  slug: trimmedText(2, 42),
  name: trimmedText(1, 160),
  productName: trimmedText(1, 200),
  productSubtitle: v.nullish(text(0, 300)),
  basePriceCents: wholeNumber(100),
  promoPriceCents: v.nullish(wholeNumber(1)),
  currency: v.optional(text(0, 4)),
  taxRate: v.optional(numberFrom(0, 1)),
  enableSPEI: v.optional(v.boolean()),
  enableStripe: v.optional(v.boolean()),
  enableMP: v.optional(v.boolean()),
  bankName: v.nullish(text(0, 120)),
  bankAccount: v.nullish(text(0, 60)),
  bankClabe: v.nullish(text(0, 30)),
  bankBeneficiary: v.nullish(text(0, 180)),
  guaranteeText: v.nullish(text(0, 500)),
});

/** Businesses with their quotes, contacts, products, invoices and checkout pages. @internal */
export const salesWorkspace = {
  status: oc
    .input(v.object({ botId: Id, businessId: v.optional(v.string()) }))
    .output(SalesWorkspaceStatusSchema),
  createBusiness: oc
    .input(
      v.object({
        botId: Id,
        name: trimmedText(1, 120),
        description: v.optional(text(0, 2000)),
        website: v.optional(text(0, 300)),
        phone: v.optional(text(0, 40)),
        contactEmail: v.optional(text(0, 160)),
      }),
    )
    .output(v.object({ business: v.object({ id: v.string(), name: v.string() }) })),
  updateBusiness: oc
    .input(
      v.object({
        ...businessFields,
        name: v.optional(trimmedText(1, 120)),
        description: v.nullish(text(0, 4000)),
        website: v.nullish(text(0, 300)),
        logo: v.nullish(text(0, 500)),
        legalName: v.nullish(text(0, 200)),
        address: v.nullish(text(0, 400)),
        phone: v.nullish(text(0, 40)),
        contactEmail: v.nullish(text(0, 160)),
        taxId: v.nullish(text(0, 40)),
        whatsappAsesor: v.nullish(text(0, 40)),
      }),
    )
    .output(ok),
  uploadLogo: oc
    .input(
      v.object({
        ...businessFields,
        filename: trimmedText(1, 180),
        mimeType: v.picklist(['image/png', 'image/jpeg', 'image/webp']),
        dataBase64: text(1, 6_000_000),
      }),
    )
    .output(v.object({ url: v.string(), businessId: v.string() })),
  updatePaymentConfig: oc
    .input(PaymentConfigInput)
    .output(v.object({ config: SalesPaymentConfigSchema })),
  assignWhatsappLine: oc
    .input(v.object({ ...businessFields, connectionId: RecordId, assigned: v.boolean() }))
    .output(v.object({ ok: v.literal(true), avisoEnrutamiento: v.nullish(v.string()) })),
  listQuotes: oc
    .input(
      v.object({
        botId: Id,
        businessId: v.optional(v.string()),
        status: v.optional(v.string()),
        search: v.optional(text(0, 120)),
        limit: v.optional(wholeNumber(1, 100)),
      }),
    )
    .output(v.object({ quotes: v.array(SalesQuoteSummarySchema) })),
  getQuote: oc.input(quoteInput).output(quoteReply),
  getSaleStatement: oc
    .input(v.object({ botId: Id, contactProductId: RecordId, ensureLink: v.optional(v.boolean()) }))
    .output(v.object({ statement: SalesSaleStatementResultSchema })),
  getInvoice: oc
    .input(v.object({ botId: Id, invoiceId: SalesInvoiceIdSchema }))
    .output(SalesInvoiceDocumentSchema),
  getInvoicePdf: oc
    .input(v.object({ botId: Id, invoiceId: SalesInvoiceIdSchema }))
    .output(v.nullable(SalesInvoicePdfSchema)),
  resolveQuote: oc
    .input(
      v.object({
        botId: Id,
        quoteId: v.optional(RecordId),
        folio: v.optional(text(1, 80)),
        publicToken: v.optional(text(1, 200)),
      }),
    )
    .output(v.object({ quote: v.nullable(SalesResolvedQuoteSchema) })),
  saveQuote: oc.input(SaveQuoteInput).output(quoteReply),
  duplicateQuote: oc.input(quoteInput).output(quoteReply),
  setQuoteStatus: oc
    .input(
      v.object({
        ...quoteFields,
        status: v.picklist(['draft', 'sent', 'accepted', 'rejected', 'expired']),
      }),
    )
    .output(ok),
  sendQuoteEmail: oc
    .input(v.object({ ...quoteFields, message: v.optional(text(0, 2000)) }))
    .output(okWithSummary),
  deleteQuote: oc.input(quoteInput).output(ok),
  listTemplates: oc
    .input(v.object(businessFields))
    .output(v.object({ templates: v.array(SalesQuoteTemplateSchema) })),
  updateTemplate: oc
    .input(
      v.object({
        botId: Id,
        templateId: RecordId,
        name: v.optional(trimmedText(1, 160)),
        isDefault: v.optional(v.boolean()),
        design: v.optional(SalesTemplateDesignSchema),
        defaults: v.optional(v.record(v.string(), v.unknown())),
      }),
    )
    .output(v.object({ template: SalesQuoteTemplateSchema })),
  listContacts: oc
    .input(
      v.object({
        botId: Id,
        businessId: v.optional(v.string()),
        type: v.optional(ContactType),
        search: v.optional(text(0, 120)),
      }),
    )
    .output(v.object({ contacts: v.array(SalesContactOptionSchema) })),
  pipelineOverview: oc.input(v.object(businessFields)).output(SalesPipelineOverviewSchema),
  listContactNotes: oc
    .input(v.object({ botId: Id, contactId: RecordId }))
    .output(v.object({ notes: v.array(SalesContactNoteSchema) })),
  addContactNote: oc
    .input(v.object({ botId: Id, contactId: RecordId, content: trimmedText(1, 4000) }))
    .output(ok),
  convertQuoteToSale: oc.input(quoteInput).output(okWithSummary),
  createContact: oc
    .input(
      v.object({
        ...businessFields,
        name: trimmedText(1, 200),
        type: ContactType,
        email: v.optional(text(0, 320)),
        phone: v.optional(text(0, 50)),
        company: v.optional(text(0, 120)),
      }),
    )
    .output(v.object({ contact: SalesContactOptionSchema })),
  listProducts: oc
    .input(
      v.object({ botId: Id, businessId: v.optional(v.string()), search: v.optional(text(0, 120)) }),
    )
    .output(v.object({ products: v.array(SalesProductOptionSchema) })),
  listCheckoutLinks: oc
    .input(v.object({ botId: Id, businessId: v.optional(v.string()) }))
    .output(v.object({ checkouts: v.array(SalesCheckoutLinkSchema) })),
  createCheckoutLink: oc
    .input(CreateCheckoutLinkInput)
    .output(v.object({ checkout: SalesCheckoutLinkSchema })),
};
