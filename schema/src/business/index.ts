// Written by "npm run index -w schema": run it after adding a name.

export { droppedTableHtmlText } from './mailTableText';
