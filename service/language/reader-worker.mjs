import { parentPort } from 'node:worker_threads';
import model from 'wink-eng-lite-web-model';
import createReader from 'wink-nlp';

/** Reads English beside the service: to load what that takes keeps a thread busy for a moment. */

const reader = createReader(model, ['pos']);
const { value, pos, lemma } = reader.its;

function read(text) {
  const tokens = reader.readDoc(text).tokens();
  const [kinds, bases] = [tokens.out(pos), tokens.out(lemma)];
  return tokens.out(value).map((word, at) => ({ text: word, kind: kinds[at], base: bases[at] }));
}

parentPort.on('message', ({ id, texts }) => parentPort.postMessage({ id, read: texts.map(read) }));
