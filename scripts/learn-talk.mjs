import { readFileSync, writeFileSync } from 'node:fs';
import { fileURLToPath } from 'node:url';
import { runnerImport } from 'vite';

/** Learns anew which word speaks for what, after a change of `service/language/talk/examples.txt`. Its result is committed. */

const root = fileURLToPath(new URL('..', import.meta.url));
const folder = `${root}/service/language/talk`;
const load = async (path) => (await runnerImport(path, { configFile: false, root })).module;
const { learnTalk, readExamples } = await load(`${folder}/learn-talk.ts`);
const { writeWeights } = await load(`${root}/service/language/regression.ts`);
writeFileSync(`${folder}/weights.json`, writeWeights(learnTalk(readExamples(readFileSync(`${folder}/examples.txt`, 'utf8')))));
process.exit();
