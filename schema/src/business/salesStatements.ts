// The field names and values of these records are in Spanish.
import * as v from 'valibot';
import { number } from '../shared/fields';
import { SalesCommercialTermSchema } from './salesQuotes';
import { Interval, TaxType } from './salesTerms';

/** Paid, up to date, open balance, overdue or canceled. */
export const SalesSaleStatementStatusSchema = v.picklist([
  'liquidada',
  'al_corriente',
  'con_saldo',
  'vencida',
  'cancelada',
]);
/**
 * This is the status of the whole sale, separate from the `estado` of an installment. Only
 * 'vencida' occurs in both lists: a sale that is paid off is 'liquidada', while a paid installment
 * is 'pagada'.
 */
export type SalesSaleStatementStatus = v.InferInput<typeof SalesSaleStatementStatusSchema>;

/** One-time payment, installments or subscription. */
export const SalesSaleStatementTypeSchema = v.picklist(['unica', 'financiada', 'suscripcion']);
export type SalesSaleStatementType = v.InferInput<typeof SalesSaleStatementTypeSchema>;

/** A received payment; "abono" means a partial payment. */
export const SalesSaleStatementPaymentSchema = v.object({
  fecha: v.string(),
  monto: number,
  metodo: v.nullable(v.string()),
  concepto: v.nullable(v.string()),
  abono: v.boolean(),
});
/**
 * `metodo` and `concepto` must be present, with null if there is no value; leaving out the key
 * fails.
 */
export type SalesSaleStatementPayment = v.InferInput<typeof SalesSaleStatementPaymentSchema>;

/** A due payment. */
export const SalesSaleStatementInstallmentSchema = v.object({
  n: number,
  fecha: v.string(),
  monto: number,
  pagado: number,
  estado: v.picklist(['pagada', 'parcial', 'pendiente', 'vencida']),
  etiqueta: v.nullish(v.string()),
});
/**
 * `estado` is stored, not derived from the amounts. With `monto` 500 and `pagado` 200, 300 is
 * still due and 'parcial' fits, but the schema would accept another status, so whoever builds the
 * record must keep them consistent.
 */
export type SalesSaleStatementInstallment = v.InferInput<
  typeof SalesSaleStatementInstallmentSchema
>;

/**
 * Matches SalesQuoteItemTaxBreakdownSchema field by field under Spanish names, so a field added to
 * one needs a counterpart in the other to be carried over.
 */
export const SalesSaleStatementTaxBreakdownSchema = v.object({
  etiqueta: v.string(),
  unitarioSinImpuesto: number,
  unitarioConImpuesto: number,
  importeSinImpuesto: number,
  importeConImpuesto: number,
});
export type SalesSaleStatementTaxBreakdown = v.InferInput<
  typeof SalesSaleStatementTaxBreakdownSchema
>;

/** An item of the sale; "opcional" items can be omitted. */
export const SalesSaleStatementConceptSchema = v.object({
  nombre: v.string(),
  descripcion: v.nullable(v.string()),
  imagenUrl: v.nullable(v.string()),
  cantidad: number,
  precioUnitario: number,
  total: number,
  descuentoPorcentaje: number,
  descuentoMonto: number,
  esOpcional: v.boolean(),
  esRecurrente: v.boolean(),
  periodicidad: v.nullable(Interval),
  periodosIncluidos: number,
  periodosIniciales: number,
  desgloseImpuesto: v.nullish(SalesSaleStatementTaxBreakdownSchema),
});
/**
 * `total` is a required number here but an optional string in a quote item, so it needs conversion
 * when it comes from there. `periodicidad` must be present, with null if there is no interval.
 */
export type SalesSaleStatementConcept = v.InferInput<typeof SalesSaleStatementConceptSchema>;

/**
 * Has the fields of a quote tax plus `monto`, the amount of this tax. `tasa` is a percentage or a
 * fixed amount depending on `tipo`.
 */
export const SalesSaleStatementTaxLineSchema = v.object({
  nombre: v.string(),
  tasa: number,
  tipo: TaxType,
  monto: number,
  incluido: v.optional(v.boolean()),
  retencion: v.optional(v.boolean()),
});
export type SalesSaleStatementTaxLine = v.InferInput<typeof SalesSaleStatementTaxLineSchema>;

/**
 * Missing lists become [] and a missing `mostrarImagenes` becomes false, so code that reads the
 * parsed result can loop without checks. The defaults replace only undefined: null for one of
 * these keys fails.
 */
export const SalesSaleStatementDetailSchema = v.object({
  folio: v.string(),
  titulo: v.string(),
  descripcion: v.nullable(v.string()),
  alcanceTitulo: v.nullable(v.string()),
  alcancePuntos: v.optional(v.array(v.string()), []),
  mostrarImagenes: v.optional(v.boolean(), false),
  subtotal: number,
  descuentoTotal: number,
  impuestoTotal: number,
  total: number,
  impuestos: v.optional(v.array(SalesSaleStatementTaxLineSchema), []),
  notaImpuestos: v.nullable(v.string()),
  condicionesTitulo: v.nullable(v.string()),
  condiciones: v.optional(v.array(SalesCommercialTermSchema), []),
  letraChica: v.optional(v.array(v.string()), []),
  conceptos: v.optional(v.array(SalesSaleStatementConceptSchema), []),
});
/**
 * Inferred from the input, so keys with defaults are optional in this type although the parsed
 * result has them.
 */
export type SalesSaleStatementDetail = v.InferInput<typeof SalesSaleStatementDetailSchema>;

/** Purchases, payments and balance of a customer. */
export const SalesSaleStatementSchema = v.object({
  folio: v.string(),
  emitidoEn: v.string(),
  zona: v.string(),
  moneda: v.string(),
  negocio: v.object({
    nombre: v.string(),
    razonSocial: v.nullable(v.string()),
    rfc: v.nullable(v.string()),
    domicilio: v.nullable(v.string()),
    telefono: v.nullable(v.string()),
    correo: v.nullable(v.string()),
    sitio: v.nullable(v.string()),
    logoUrl: v.nullable(v.string()),
    color: v.nullable(v.string()),
  }),
  cliente: v.object({ nombre: v.string(), empresa: v.nullable(v.string()) }),
  venta: v.object({
    nombre: v.string(),
    tipo: SalesSaleStatementTypeSchema,
    estado: SalesSaleStatementStatusSchema,
    inicio: v.nullable(v.string()),
    cierre: v.nullable(v.string()),
    periodicidad: v.nullable(Interval),
    cotizacion: v.nullable(v.string()),
    atendidoPor: v.nullable(v.string()),
  }),
  resumen: v.object({
    total: v.nullable(number),
    pagado: number,
    saldo: v.nullable(number),
    cuota: v.nullable(number),
    vencido: number,
    abonado: number,
    faltaDelPeriodo: v.nullable(number),
    proximoCobro: v.nullable(v.object({ fecha: v.string(), monto: number })),
    nPagos: number,
  }),
  pagos: v.optional(v.array(SalesSaleStatementPaymentSchema), []),
  calendario: v.optional(v.array(SalesSaleStatementInstallmentSchema), []),
  pagarUrl: v.nullable(v.string()),
  detalle: v.nullish(SalesSaleStatementDetailSchema),
});
/**
 * `pagos` and `calendario` default to [], but a missing or null `detalle` stays that way, and its
 * inner defaults apply only when the object is present. In `resumen`, `total` and `saldo` can be
 * null while `pagado` is a number, so check for null before calculating with them.
 */
export type SalesSaleStatement = v.InferInput<typeof SalesSaleStatementSchema>;

/** The statement, with an internal summary and a draft message to the customer. */
export const SalesSaleStatementResultSchema = v.object({
  businessId: v.optional(v.string()),
  contactProductId: v.string(),
  link: v.nullable(v.object({ url: v.string(), activo: v.boolean() })),
  resumenEquipo: v.nullable(
    v.object({
      total: v.nullable(number),
      pagado: number,
      saldo: v.nullable(number),
      moneda: v.string(),
      estado: SalesSaleStatementStatusSchema,
      tipo: SalesSaleStatementTypeSchema,
      cuota: v.nullable(number),
      vencido: number,
    }),
  ),
  contactName: v.nullable(v.string()),
  mensajeSugerido: v.nullable(v.string()),
  documento: v.nullable(SalesSaleStatementSchema),
});
/**
 * Only `businessId` can be left out; the other keys must be present, even if null. `resumenEquipo`
 * repeats amounts from the `resumen` of `documento`, and the schema doesn't compare them, so fill
 * both from the same data.
 */
export type SalesSaleStatementResult = v.InferInput<typeof SalesSaleStatementResultSchema>;
