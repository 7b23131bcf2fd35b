import { readFileSync, writeFileSync } from 'node:fs';
import { fileURLToPath } from 'node:url';
import { runnerImport } from 'vite';

/** Learns anew which word speaks for what, after a change of `service/language/talk/examples.txt`. Its result is committed. */

const root = fileURLToPath(new URL('..', import.meta.url));
const folder = `${root}/service/language/talk`;
const { module } = await runnerImport(`${folder}/learn-talk.ts`, { configFile: false, root });
const { learnTalk, readExamples, writeWeights } = module;
writeFileSync(`${folder}/weights.json`, writeWeights(learnTalk(readExamples(readFileSync(`${folder}/examples.txt`, 'utf8')))));
process.exit();
