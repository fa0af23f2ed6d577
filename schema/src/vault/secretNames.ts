import * as v from 'valibot';
import { text } from '../shared/fields';

export const BOT_SECRET_VALUE_MAX_LENGTH = 16_384;

/** Valid name of an environment variable. */
export const AGENT_SECRET_NAME_PATTERN = /^[A-Z_][A-Z\d_]{0,63}$/;

/** Valid name of a new secret. */
export const BotSecretName = v.pipe(v.string(), v.regex(/^[a-z][a-z\d_-]{0,63}$/));
export type BotSecretName = v.InferInput<typeof BotSecretName>;

/** Name of any stored secret, including those of older versions. */
export const StoredBotSecretName = text(1, 256);
export type StoredBotSecretName = v.InferInput<typeof StoredBotSecretName>;

/** Variables that could replace the programs, certificates or proxies of a command. */
const RESERVED_VARIABLES = new Set(
  `
  PATH HOME USER LOGNAME SHELL PWD OLDPWD TERM IFS ENV BASH_ENV BASHOPTS SHELLOPTS CDPATH
  GLOBIGNORE PROMPT_COMMAND PS4 TMPDIR DISPLAY XAUTHORITY SSH_AUTH_SOCK NODE_OPTIONS NODE_PATH
  PYTHONPATH PYTHONHOME PYTHONSTARTUP PERL5LIB PERL5OPT RUBYOPT JAVA_TOOL_OPTIONS
  JDK_JAVA_OPTIONS HTTP_PROXY HTTPS_PROXY ALL_PROXY NO_PROXY SSL_CERT_FILE SSL_CERT_DIR
  SSLKEYLOGFILE REQUESTS_CA_BUNDLE CURL_CA_BUNDLE NODE_EXTRA_CA_CERTS
  NODE_TLS_REJECT_UNAUTHORIZED GIT_SSL_CAINFO GIT_SSL_NO_VERIFY OPENSSL_CONF OPENSSL_ENGINES
  OPENSSL_MODULES GIT_SSH GIT_SSH_COMMAND GIT_ASKPASS GIT_PROXY_COMMAND GIT_EXTERNAL_DIFF
  GIT_PAGER GIT_EDITOR GIT_EXEC_PATH GIT_TEMPLATE_DIR GCONV_PATH SSH_ASKPASS
  SSH_ASKPASS_REQUIRE
  `.match(/\S+/g),
);
const RESERVED_PREFIXES = ['LD_', 'DYLD_', 'WEMBLET_', 'GIT_CONFIG_', 'NPM_CONFIG_'];

/** Name of the environment variable that contains a secret. */
export const commandVariableName = (name: string) => name.toUpperCase().replaceAll('-', '_');

export function commandVariableProblem(variable: string): 'invalid' | 'reserved' | undefined {
  if (!AGENT_SECRET_NAME_PATTERN.test(variable)) return 'invalid';
  const reserved =
    RESERVED_VARIABLES.has(variable) ||
    RESERVED_PREFIXES.some((prefix) => variable.startsWith(prefix));
  return reserved ? 'reserved' : undefined;
}

/** Why a secret can't be used as an environment variable, or undefined if it can. */
export function commandVariableNameIssue(name: string): string | undefined {
  const variable = commandVariableName(name);
  switch (commandVariableProblem(variable)) {
    case 'reserved':
      return `$${variable} is reserved and cannot be used as a command variable; choose another name`;
    case 'invalid':
      return `$${variable} is not a valid environment variable name`;
    default:
      return undefined;
  }
}

/** Name of the secret that provides the password of a login as an environment variable. */
export const loginCommandName = (name: string) => `${name}-password`;
