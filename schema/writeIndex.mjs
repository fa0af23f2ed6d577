// Writes the doors of this library: src/index.ts, and an index.ts in each room. They hold every exported
// name of every module, by name, so that a program loads only the modules whose names it uses.
// A name marked @internal stays inside.
import { readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { fileURLToPath } from 'node:url';

const source = fileURLToPath(new URL('src/', import.meta.url));
const rooms =
  `shared models voice vault server creative creative/apps creative/designs video video/studio
  routines bots skills integrations computer account artifacts thread spaces spaces/accountExport
  business contract`.split(/\s+/);
const EXPORT = /^export (?:declare )?(?:async )?(const|let|function\*?|class|type|interface) (\w+)/;
const HEAD = '// Written by "npm run index -w schema": run it after adding a name.\n';

const owners = new Map();
const lines = [];
for (const room of rooms) {
  let files = [];
  try {
    files = readdirSync(source + room).filter(
      (file) => /^\w+\.ts$/.test(file) && file !== 'index.ts',
    );
  } catch {
    continue;
  }
  const roomLines = [];
  for (const file of files.sort()) {
    const module = file.slice(0, -3);
    const names = new Map();
    const text = readFileSync(`${source}${room}/${file}`, 'utf8').split('\n');
    text.forEach((line, index) => {
      const [, kind, name] = EXPORT.exec(line) ?? [];
      const endOfComment = text[index - 1] === ' */' ? text[index - 2] : text[index - 1];
      if (!name || /@internal/.test(endOfComment ?? '')) return;
      const typeOnly = kind === 'type' || kind === 'interface';
      names.set(name, (names.get(name) ?? true) && typeOnly);
    });
    for (const name of names.keys()) {
      if (owners.has(name))
        throw new Error(`${name} stands in ${owners.get(name)} and in ${room}/${module}`);
      owners.set(name, `${room}/${module}`);
    }
    if (!names.size) continue;
    const list = [...names].map(([name, typeOnly]) => (typeOnly ? `type ${name}` : name));
    const door = `export { ${list.sort((a, b) => a.localeCompare(b)).join(', ')} } from`;
    lines.push(`${door} './${room}/${module}';`);
    roomLines.push(`${door} './${module}';`);
  }
  writeFileSync(`${source}${room}/index.ts`, `${HEAD}\n${roomLines.join('\n')}\n`);
}
writeFileSync(
  `${source}index.ts`,
  `${HEAD}import './shared/quietRefusals';\n\n${lines.join('\n')}\n`,
);
