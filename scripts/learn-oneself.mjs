import { readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { fileURLToPath } from 'node:url';
import { runnerImport } from 'vite';

/** Learns anew what tells something of its writer, after a change of `tests/support/oneself/` or `tests/support/everyday/`. Its result is committed. */

const root = fileURLToPath(new URL('..', import.meta.url));
const load = async (path) => (await runnerImport(`${root}/${path}`, { configFile: false, root })).module;
const { examplesIn, examplesInLives, examplesInOrders, learnOneself, readClauses } = await load('service/memory/oneself/learn-oneself.ts');
const { writeWeights } = await load('service/language/regression.ts');
const { ALL_SENTENCES } = await load('tests/support/everyday/all-sentences.ts');
const { readLives } = await load('tests/support/everyday/typed.ts');
const read = (name) => readFileSync(`${root}/tests/support/oneself/${name}`, 'utf8');
const people = readdirSync(`${root}/tests/support/oneself/people`).toSorted();
const examples = [
  ...['marked.json', ...people.map((name) => `people/${name}`)].flatMap((name) => examplesIn(JSON.parse(read(name)))),
  ...readClauses(read('clauses.txt')),
  ...examplesInOrders(ALL_SENTENCES.map(({ say }) => say)),
  ...examplesInLives(
    readLives().flatMap(({ messages }) => messages.map(({ text }) => text)),
    read('told-beside.txt'),
  ),
];
writeFileSync(`${root}/service/memory/oneself/weights.json`, writeWeights(learnOneself(examples)));
process.exit();
