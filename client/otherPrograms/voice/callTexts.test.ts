/*
 * Checks, through the entry point of the folder, how tool names are put into words and how short
 * spoken answers are understood.
 */
import { narrateTool, spokenDecision } from '.';

test.each([
  ['mcp__files__read_file', 'reading a file'],
  ['Bash', 'running a command'],
  ['deploy_site', 'running deploy_site'],
  ['error: failed', undefined],
  ['run(it)', undefined],
])('the tool %s is announced as %s', (name, phrase) => expect(narrateTool(name)).toBe(phrase));

// "nothing" must not match as "no", and the last answer exceeds the limit of six words.
test.each([
  ['Yes please', 'yes'],
  ['¡Sí!', 'yes'],
  ['no way', 'no'],
  ['nothing', undefined],
  ['sure?', undefined],
  ['yes but only after you have asked', undefined],
])('the decision in %j is %s', (heard, decision) => expect(spokenDecision(heard)).toBe(decision));
