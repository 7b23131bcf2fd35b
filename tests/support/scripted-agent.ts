import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { type PreparedBundle, preparedBundle } from '../../main/local-agent/bundles.ts';

/**
 * A local agent that says what a test wants it to say, and writes down what it is told. The script adds to `on`, which holds what
 * happens with each type of message, and has `say`, and the greetings `ready` and `worker`.
 */
const PRELUDE = `
const fs = require('node:fs');
const say = (...messages) => process.stdout.write(messages.map((message) => JSON.stringify(message) + '\\n').join(''));
const on = {};
require('node:readline').createInterface({ input: process.stdin }).on('line', (line) => {
  fs.appendFileSync('told', line + '\\n');
  const message = JSON.parse(line);
  on[message.type]?.(message);
}).on('close', () => process.exit());
on.hello = () => say(ready());
on.shutdown = () => say({ type: 'bye' });
const ready = (changes) => ({
  type: 'ready', uid: '', version: '1.0.0', capabilities: [], features: { distributedAgent: false, meetingContext: true },
  hostCapabilities: ['listening.state', 'meeting.readings'], ...changes,
});
const worker = (changes) => ready({
  uid: 'node', capabilities: ['jobs'], features: { distributedAgent: true, meetingContext: false }, hostCapabilities: ['llm.credentials'], ...changes,
});
`;

/** Puts it into that folder. */
export function writeAgent(directory: string, script = ''): PreparedBundle {
  const bundle = preparedBundle(directory);
  writeFileSync(join(directory, 'told'), '');
  writeFileSync(bundle.entry, PRELUDE + script);
  return bundle;
}

/** What the agents of that folder were told since then. */
export function toldAgent(directory: string): { readonly type: string; readonly paths?: { readonly home: string } }[] {
  const lines = readFileSync(join(directory, 'told'), 'utf8').split('\n');
  return lines.filter(Boolean).map((line) => JSON.parse(line));
}
