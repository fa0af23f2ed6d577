/*
 * Feeds random text to the readers of agent settings, identities, skills and memories, which must
 * cope with files written elsewhere. Most calls have no assertion: they pass if nothing throws.
 * Import plans must also fit their schema, and renamed skills must still parse.
 */
import fc from 'fast-check';
import { hasAgentImportSecrets, prepareAgentImportFiles, readAgentImportConfig } from './configFiles';
import { parseAgentImport } from './importPlan';
import { parseOpenClawIdentity } from './openClaw';
import { skillItem } from './skillItems';
import { renameSkillMd } from './freeNames';
import { parseSkillMd } from '../skills/skillDocument';
import { skillMd } from './testing/importing';
import * as v from 'valibot';
import { AgentImportPlanSchema } from '@wemblix/schema/bots';
/**
 * Mostly fragments with a meaning in YAML, such as indicators, tags, anchors and merge keys, so
 * that joined pieces reach deeper into the parsers than random characters would.
 */
const piece = fc.constantFrom(...'-?:,[]{}#&*!|>\'"%@` \n\t\r~\\0a=<.é\u2028'.split(''), '---', '\n- ', ': ', '<<: ', '!!binary ', '!!set ', '&a ', '*a', 'env', 'mcp', 'mcp_servers: ', 'model: ', 'headers: ', 'args: [', '# Memory\n', '## a\n', '# Skills\n', '\n', '...', '%YAML 1.1\n---\n', '!!timestamp 2001-01-01', '!!omap ', '0x1f', 'os: ', 'metadata: ');
const text = fc.array(piece, { maxLength: 30 }).map((p) => p.join(''));
test('fuzz', () => {
  fc.assert(fc.property(text, (t) => {
    readAgentImportConfig('config.yaml', t);
    readAgentImportConfig('openclaw.json', t);
    for (const name of ['config.yaml', 'openclaw.json', '.env', 'auth.json']) { hasAgentImportSecrets(name, t); for (const includeSecrets of [true, false]) prepareAgentImportFiles(new Map([[name, t]]), { includeSecrets }); }
    parseOpenClawIdentity(t);
    skillItem('a', skillMd('a', t, `os: ${t}`)); skillItem('a', skillMd('a', t, t));
    const doc = parseAgentImport([{ path: 'x.md', content: t }]);
    // An error result is a valid outcome; a plan must satisfy the schema, or v.parse throws and
    // fails the run.
    if (!('error' in doc)) v.parse(AgentImportPlanSchema, doc);
    const md = skillMd('Old', t, 'x: 1');
    const renamed = parseSkillMd(renameSkillMd(md, 'New: one'));
    // Only a skill that could be parsed before is held to this. The colon and space in the new
    // name would break the YAML if it were written without quotes.
    if (!('error' in parseSkillMd(md)) && ('error' in renamed || renamed.name !== 'New: one')) throw new Error(JSON.stringify([md, renamed]));
  }), { numRuns: 60000 });
}, 500000);
