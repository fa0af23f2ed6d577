/*
 * Valibot schemas check checkout links, invoice records and invoice PDFs, and each exported type
 * is inferred from its schema, so the two can't drift apart. An invoice record reuses the status
 * and environment picklists and only says whether a PDF exists; the PDF itself has its own schema
 * and travels as base64 text.
 */
import * as v from 'valibot';
import { number, text } from '../shared/fields';
import { base64UpTo } from './base64Size';

/** Test or production. */
export const SalesInvoiceEnvironmentSchema = v.picklist(['pruebas', 'produccion']);
export type SalesInvoiceEnvironment = v.InferInput<typeof SalesInvoiceEnvironmentSchema>;

export const SalesInvoiceStatusSchema = v.picklist([
  'issued',
  'cancelled',
  'pending',
  'draft',
  'failed',
]);
export type SalesInvoiceStatus = v.InferInput<typeof SalesInvoiceStatusSchema>;

/** A checkout page for one product. */
export const SalesCheckoutLinkSchema = v.object({
  id: v.string(),
  slug: v.string(),
  name: v.string(),
  productName: v.string(),
  productSubtitle: v.nullish(v.string()),
  basePriceCents: number,
  promoPriceCents: v.nullish(number),
  currency: v.string(),
  enableSPEI: v.boolean(),
  enableStripe: v.boolean(),
  enableMP: v.boolean(),
  enabled: v.boolean(),
  businessId: v.string(),
  publicUrl: v.string(),
  createdAt: v.optional(v.string()),
});
export type SalesCheckoutLink = v.InferInput<typeof SalesCheckoutLinkSchema>;

/**
 * Accepts 8 to 64 ASCII letters, digits, underscores or hyphens: "inv_0001" passes with 8
 * characters, "inv 0001" fails on the space.
 */
export const SalesInvoiceIdSchema = v.pipe(
  v.string(),
  v.regex(/^[\w-]{8,64}$/, 'Expected the id of an invoice'),
);

export const SalesInvoiceDocumentSchema = v.object({
  invoiceId: v.string(),
  folio: v.string(),
  fiscalId: v.nullable(v.string()),
  status: SalesInvoiceStatusSchema,
  environment: SalesInvoiceEnvironmentSchema,
  currency: v.string(),
  subtotal: number,
  tax: number,
  total: number,
  issuedAt: v.nullable(v.string()),
  customerName: v.string(),
  customerTaxId: v.nullable(v.string()),
  businessId: v.string(),
  businessName: v.string(),
  hasPdf: v.boolean(),
});
export type SalesInvoiceDocument = v.InferInput<typeof SalesInvoiceDocumentSchema>;

/** 5 MiB after decoding. */
export const SALES_INVOICE_PDF_MAX_BYTES = 5_242_880;

/**
 * The limit counts decoded bytes. Base64 spends 4 characters on 3 bytes, so a PDF of the full size
 * arrives as 6,990,508 characters with padding, and limits on the request size have to leave room
 * for that.
 */
export const SalesInvoicePdfSchema = v.object({
  contentBase64: base64UpTo(SALES_INVOICE_PDF_MAX_BYTES),
  filename: text(1, 200),
});
export type SalesInvoicePdf = v.InferInput<typeof SalesInvoicePdfSchema>;
