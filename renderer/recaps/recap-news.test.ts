import { expect, it } from 'vitest';
import type { ModuleEvents } from '../../common/agent-events.ts';
import { outdatedBy } from './recap-news.ts';

const RECAPS = {
  session: { chatId: 7, recapId: undefined, live: true },
  ended: { chatId: 7, recapId: undefined, live: false },
  episode: { chatId: 7, recapId: 'r1', live: false },
};
/** The recaps that have to be read again: their card, their artifact or both. */
function outdated(kind: string, payload: object): string[] {
  const event = { kind: { $case: kind, [kind]: payload } } as unknown as ModuleEvents['listening'];
  return Object.entries(RECAPS).flatMap(([name, recap]) => {
    const { card, artifact } = outdatedBy(event, recap);
    return card || artifact ? [`${name}: ${card ? 'card' : ''}${artifact ? ' artifact' : ''}`] : [];
  });
}
const snapshot = { chatId: '7' };
const OF_SESSION = ['session: card artifact', 'ended: card artifact'];

it.each([
  ['summaryReady', { snapshot, recapId: '' }, OF_SESSION],
  ['summaryReady', { snapshot, recapId: 'r1' }, ['episode: card artifact']],
  ['messageReady', { snapshot }, OF_SESSION],
  ['sessionClosed', { snapshot }, [...OF_SESSION, 'episode: card']],
  ['livePointsSediment', snapshot, ['session:  artifact']],
  ['livePoint', snapshot, []],
  ['summaryReady', { snapshot: { chatId: '8' } }, []],
])('%s of %j', (kind, payload, expected) => expect(outdated(kind, payload)).toEqual(expected));
