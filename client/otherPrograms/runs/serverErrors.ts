/**
 * Reduces any thrown value to a text for the user. Database errors are replaced as a whole,
 * recognized by class name or message; other messages lose just their stack frames and paths.
 */
const DATABASE_CLASS = /^(?:Prisma|DriverAdapter)/;
const DATABASE_FAILURES = [
  /invalid `[^`]*` invocation/i,
  /transaction (?:api error|already closed|not found)|unable to start a transaction/i,
  /can(?:'t|not) reach database/i,
  /timed out fetching a new connection|timeout exceeded when trying to connect/i,
  /connection terminated/i,
];
const STACK_FRAME = /^\s*at .+(?::\d+\)?|\(<anonymous>\)|\(native\))\s*$/gm;
/**
 * Needs two path segments. The lookbehind prevents a match from starting within a web address.
 */
const FILE_PATH =
  /(?<![\w:/.-])(?:file:\/\/|[a-z]:(?=\\)|\.{1,2}|~)?(?:[\\/][\w.@+-]+){2,}(?::\d+){0,2}/gi;
const INTERNAL_ERROR = 'Internal server error';

/** Removes server internals from an error: database errors, stack frames and file paths. */
export function userRunError(error: unknown): string {
  const classNames = error instanceof Error ? [error.name, error.constructor.name] : [];
  const message = error instanceof Error ? error.message : String(error ?? '');
  const isOfDatabase =
    classNames.some((name) => DATABASE_CLASS.test(name)) ||
    DATABASE_FAILURES.some((failure) => failure.test(message));
  if (isOfDatabase) return INTERNAL_ERROR;
  // Frames go first: replacing paths would remove the line numbers by which frames are recognized.
  return message.replace(STACK_FRAME, '').replace(FILE_PATH, '[path]').trim() || INTERNAL_ERROR;
}
