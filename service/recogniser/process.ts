import { Decoder } from './decoder.ts';
import { type Order, READY } from './recogniser.ts';

/** The recogniser's own process: it answers each order in turn, and ends with its parent. */

const [library = '', model = ''] = process.argv.slice(2);

process.on('disconnect', () => process.exit());
// Before anybody listened here, the end of the parent went unheard.
if (!process.connected) process.exit();

const decoder = new Decoder(library, model);
process.send?.(READY, () => {});
process.on('message', ({ pcm }: Order) => {
  // An answer that nobody takes any more is no failure: the end of the parent is heard next.
  process.send?.(pcm ? decoder.hear(pcm) : decoder.finish(), () => {});
});
