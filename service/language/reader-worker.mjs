import { parentPort } from 'node:worker_threads';
import model from 'wink-eng-lite-web-model';
import createReader from 'wink-nlp';

/** Reads English beside the service: to load what that takes keeps a thread busy for a moment. */

const reader = createReader(model, ['pos']);
const { value, pos, lemma, uniqueId } = reader.its;
/** Words that it first meets get the next numbers. */
const [firstUnknown] = reader.readDoc('zzqxzzq').tokens().out(uniqueId);

function read(text) {
  const tokens = reader.readDoc(text).tokens();
  const [kinds, bases, ids] = [tokens.out(pos), tokens.out(lemma), tokens.out(uniqueId)];
  return tokens.out(value).map((word, at) => ({ text: word, kind: kinds[at], base: bases[at], isKnown: ids[at] < firstUnknown }));
}

parentPort.on('message', ({ id, texts }) => parentPort.postMessage({ id, read: texts.map(read) }));
