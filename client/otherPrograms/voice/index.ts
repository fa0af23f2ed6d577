export { spokenDecision } from './spokenDecision';
export { narrateTool } from './toolNarration';
