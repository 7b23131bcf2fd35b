import { parentPort } from 'node:worker_threads';
import model from 'wink-eng-lite-web-model';
import createReader from 'wink-nlp';

/** Reads English beside the service: to load what that takes keeps a thread busy for a moment. */

const reader = createReader(model, ['pos']);
const { value, pos, lemma, uniqueId } = reader.its;

/** Words are numbered, first all that the model knows, and then new ones as they come. */
const [firstNew] = reader.readDoc('qxzqj').tokens().out(uniqueId);

function read(text) {
  const tokens = reader.readDoc(text).tokens();
  const [kinds, bases, ids] = [tokens.out(pos), tokens.out(lemma), tokens.out(uniqueId)];
  return tokens.out(value).map((word, at) => ({ text: word, kind: kinds[at], base: bases[at], isKnown: ids[at] < firstNew }));
}

parentPort.on('message', ({ id, texts }) => parentPort.postMessage({ id, read: texts.map(read) }));
