// Announces the activity of a bot by voice.
import { shortenPaths } from '../../src/voice/speakableText';

/**
 * Keys are the spoken phrases, values the tool names they cover. Names must be in lower case and
 * separated by a comma and one space, because narrateTool splits at exactly that and compares
 * lower-cased names.
 */
const PHRASES: Record<string, string> = {
  'running a command': 'bash, shell, terminal, run_command, execute, computer_exec',
  'reading a file': 'read, read_file, view, list_files',
  'writing a file': 'write, write_file, create_file',
  'editing a file': 'edit, apply_patch, str_replace, multiedit',
  searching: 'grep, search, glob, find',
  'searching the web': 'websearch, web_search',
  'reading a page': 'webfetch, web_fetch, fetch',
  'looking at the screen': 'screenshot, computer_observe',
  'using the page': 'browser_navigate, browser_snapshot, browser_act',
  'using the computer': 'click, type_text, press_key, scroll, computer_batch, computer_act',
  'opening a page': 'open_url',
  "checking who's around": 'list_bots',
  'asking a teammate': 'ask_bot',
  'starting a subagent': 'run_subagent',
  'creating a bot': 'spawn_bot',
  'creating a space': 'create_space',
  'checking your bots': 'list_fleet',
  'creating a group': 'create_group',
  'updating a group': 'update_group',
  'organizing the sidebar': 'organize_bot',
  'pausing a bot': 'pause_bot',
  'resuming a bot': 'resume_bot',
  "rewriting a bot's instructions": 'set_child_instructions',
  "setting a bot's model": 'set_child_bot_model',
  'scheduling a routine': 'create_child_routine',
  'archiving a bot': 'archive_bot',
  'writing a memory': 'remember',
  'saving shared memory': 'save_shared_memory',
  'attaching a file': 'attach_file',
  'asking you to take over': 'request_takeover',
};
/**
 * Applies to names without a phrase of their own.
 */
const MAX_NAME_LENGTH = 40;

/** Describes a tool call for speech; undefined for names that can't be spoken. */
export function narrateTool(toolName: string): string | undefined {
  // Turns "mcp__files__read_file" into "read_file", so a tool gets the same phrase with or without
  // a server prefix. A server name containing an underscore doesn't match and stays.
  const name = toolName.replace(/^mcp__[^_]+__/, '').trim();
  if (!name || /^(?:auto-approved|error):/i.test(name)) return undefined;
  const wanted = name.toLowerCase();
  for (const [phrase, names] of Object.entries(PHRASES))
    if (names.split(', ').includes(wanted)) return phrase;
  // The character check comes after shortening, so it judges what would be spoken. "run(it)" fails
  // because of its brackets, while "deploy_site" passes and is read out as it is.
  const short = shortenPaths(name).slice(0, MAX_NAME_LENGTH);
  return /^[a-z\d_ .:/-]+$/i.test(short) ? `running ${short}` : undefined;
}
