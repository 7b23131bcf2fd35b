import tokenizer from 'llama-tokenizer-js';
import { expect, it } from 'vitest';
import { textOf, tokensOf } from './tokens.ts';

it.each(['Brightwater', 'Ngozi Okafor', 'Müller & Söhne', 'naïve', '東京 😀', 'e-mail', '4,000'])(
  'writes "%s" with the tokens that the model has learnt from, and reads them',
  (words) => {
    expect(tokensOf(words)).toEqual(tokenizer.encode(words, false, true));
    expect(textOf(tokensOf(words))).toBe(words);
  },
);
