/** Lets untrusted HTML run inline scripts, but load nothing from the network. */
export const SANDBOXED_ARTIFACT_CSP =
  "default-src 'none'; script-src 'unsafe-inline'; style-src 'unsafe-inline'; img-src data:; " +
  "media-src data: blob:; font-src data:; form-action 'none'; base-uri 'none'";

/** Inserts the policy before any content that could load a resource. */
export function withSandboxedArtifactCsp(html: string): string {
  const policy = `<meta http-equiv="Content-Security-Policy" content="${SANDBOXED_ARTIFACT_CSP}">`;
  const doctype = /^\s*<!doctype\s+html\s*>/i.exec(html)?.[0] ?? '';
  return `${doctype || '<!DOCTYPE html>'}${policy}${html.slice(doctype.length)}`;
}
