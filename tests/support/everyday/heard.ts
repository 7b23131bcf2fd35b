import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import type { CaptureChannel } from '../../../common/capture.ts';
import type { LanguageReader } from '../../../service/language/reader.ts';
import { spokenSentences, wordsOf } from '../../../service/language/talk/spoken-sentences.ts';
import type { NewSpeech } from '../../../service/listening/transcripts.ts';

/**
 * What the recogniser made of the three meetings of `world.ts`, spoken by three voices of `flite` that answer each other
 * within a quarter of a second, and of a part of the first one played backwards: for each side in turn its words, each
 * with its begin, its length, its certainty, and "/" where a sentence may have ended.
 */
const HEARD: readonly { readonly title: string; readonly said: readonly (readonly [CaptureChannel, ...string[]])[] }[] = JSON.parse(
  readFileSync(join(import.meta.dirname, 'heard.json'), 'utf8'),
);

/** The meeting of that title as the service would store it. */
export function heardIn(title: string, reader: Pick<LanguageReader, 'read'>): Promise<NewSpeech[]> {
  const said = HEARD.find((meeting) => meeting.title === title)?.said ?? [];
  return Promise.all(
    said.map(async ([source, ...heard]) => {
      const words = heard.map((word) => {
        const [text = '', startMs, lengthMs, certainty, mayEnd] = word.split(' ');
        return {
          text,
          startMs: Number(startMs),
          endMs: Number(startMs) + Number(lengthMs),
          certainty: Number(certainty),
          ...(mayEnd && ({ mayEnd: true } as const)),
        };
      });
      const sentences = await spokenSentences(words, reader);
      return {
        ...{ words: wordsOf(sentences), sentences, source },
        startMs: words[0]?.startMs ?? 0,
        endMs: words.at(-1)?.endMs ?? 0,
      };
    }),
  );
}
