// Generates src/index.ts and an index.ts in each folder. They export all names individually, so
// that a program loads only the modules that it uses. Names marked @internal are not exported.
import { readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { fileURLToPath } from 'node:url';

const source = fileURLToPath(new URL('src/', import.meta.url));
const folders =
  `shared models voice vault server creative creative/apps creative/designs video video/studio
  routines bots skills integrations computer account artifacts thread spaces spaces/accountExport
  business contract`.split(/\s+/);
/**
 * Sees only declarations that start a line: "export async function load" yields "function" and
 * "load", but "export { load }" and "export default" yield nothing.
 */
const EXPORT = /^export (?:declare )?(?:async )?(const|let|function\*?|class|type|interface) (\w+)/;
const HEAD = '// Written by "npm run index -w schema": run it after adding a name.\n';

const owners = new Map();
const lines = [];
for (const folder of folders) {
  let files = [];
  try {
    files = readdirSync(source + folder).filter(
      (file) => /^\w+\.ts$/.test(file) && file !== 'index.ts',
    );
  } catch {
    // A listed folder that can't be read is skipped and gets no index.
    continue;
  }
  const folderLines = [];
  for (const file of files.sort()) {
    const module = file.slice(0, -3);
    const names = new Map();
    const text = readFileSync(`${source}${folder}/${file}`, 'utf8').split('\n');
    text.forEach((line, index) => {
      const [, kind, name] = EXPORT.exec(line) ?? [];
      // Below a block comment, the tag counts only on the last line before the closing one.
      const endOfComment = text[index - 1] === ' */' ? text[index - 2] : text[index - 1];
      if (!name || /@internal/.test(endOfComment ?? '')) return;
      const typeOnly = kind === 'type' || kind === 'interface';
      // A const and a type may share a name. One value declaration makes the result false in
      // either order, so the name is exported without "type", which carries both.
      names.set(name, (names.get(name) ?? true) && typeOnly);
    });
    for (const name of names.keys()) {
      // Names must be unique across all folders, since src/index.ts exports them side by side.
      // Indexes of earlier folders are already written when this throws.
      if (owners.has(name))
        throw new Error(`${name} is exported by ${owners.get(name)} and by ${folder}/${module}`);
      owners.set(name, `${folder}/${module}`);
    }
    if (!names.size) continue;
    const list = [...names].map(([name, typeOnly]) => (typeOnly ? `type ${name}` : name));
    const exportNames = `export { ${list.sort((a, b) => a.localeCompare(b)).join(', ')} } from`;
    lines.push(`${exportNames} './${folder}/${module}';`);
    folderLines.push(`${exportNames} './${module}';`);
  }
  writeFileSync(`${source}${folder}/index.ts`, `${HEAD}\n${folderLines.join('\n')}\n`);
}
// The import comes first so that quietRefusals is evaluated before the modules exported below it.
writeFileSync(
  `${source}index.ts`,
  `${HEAD}import './shared/quietRefusals';\n\n${lines.join('\n')}\n`,
);
