export { extractSupportFolio, formatSupportFolio } from './supportFolio';
