import { Decoder } from './decoder.ts';
import { type Order, READY } from './recogniser-process.ts';

/** The recogniser's own process: it loads with the first order, answers each in turn, and ends with its parent. */

const [library = '', model = ''] = process.argv.slice(2);

process.on('disconnect', () => process.exit());
// The parent may have ended before this process listened for its end.
if (!process.connected) process.exit();

let decoder: Decoder | undefined;
// An answer that nobody takes any more is no failure: the end of the parent is heard next.
const answer = (message: unknown) => process.send?.(message, () => {});
process.on('message', ({ words, pcm }: Order) => {
  if (!decoder) {
    decoder = new Decoder(library, model, words);
    answer(READY);
  } else answer(pcm ? decoder.hear(pcm) : decoder.finish());
});
