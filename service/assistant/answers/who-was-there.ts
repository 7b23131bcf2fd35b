import { readPast } from '../../language/past.ts';
import { listed } from '../../language/wording.ts';
import { plain } from '../../language/write-markdown.ts';
import { othersIn } from '../../people/speakers.ts';
import type { Order } from '../abilities.ts';
import { sessionLink } from '../links.ts';
import { findMeetings, subjectOf } from './which-session.ts';

const ASKED =
  /^who(?:(?:['’]s| is| was| were| took part| joined| attended| came)\b(?! on call\b).*\b(?:meeting|call|session|interviews?)\b| (?:did|have) i (?:me?et|talk(?:ed)?|speak|spoken?)\b)/i;

/** "Who was in the launch meeting?" */
export const whoWasThere: Order = {
  takes: ({ sentence }) => ASKED.test(sentence),
  carryOut: async (request, sources, reply) => {
    const { wanted, now, timeZone } = request;
    // "Who did I talk to yesterday?" can be about several meetings, and "Who did I talk to about the heating?" about none.
    const isOne = wanted.kind === 'meeting';
    if (!isOne && subjectOf(readPast(wanted.sentence, now, timeZone)?.rest ?? wanted.sentence).length > 0) return false;
    const { meetings } = findMeetings({ ...request, wanted: { ...wanted, kind: 'meeting' } }, sources);
    const asked = isOne ? meetings.slice(0, 1) : meetings.toReversed();
    if (asked.length === 0) return false;
    const told = asked.map(({ session, chat }) => {
      const names = othersIn(sources.speakers.names(session)).map(plain);
      return names.length > 0
        ? `In ${sessionLink(chat)}, ${listed(names)} spoke, besides you.`
        : `I don’t know who spoke in ${sessionLink(chat)}. You can name the speakers in its transcript.`;
    });
    await reply.write(told.join('\n\n'));
    return true;
  },
};
