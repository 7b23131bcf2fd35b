import { listed } from '../../language/wording.ts';
import { plain } from '../../language/write-markdown.ts';
import { othersIn } from '../../people/speakers.ts';
import type { Order } from '../abilities.ts';
import { sessionLink } from '../links.ts';
import { findMeetings } from './which-session.ts';

const ASKED =
  /^(?!.*\bon call\b)who(?:(?:['’]s| is| was| were)(?: also| all| there)?| took part| joined| attended| came)(?: (?:in|at|to))? .*\b(?:meeting|call|session|interviews?)\b/i;

/** "Who did I talk to yesterday?" can be about several meetings, or about none. */
const MET =
  /^who (?:did i|have i) (?:meet|met|talk(?:ed)?|spoken?|speak)(?: (?:to|with))?(?: today| yesterday| this \w+| last \w+| on \w+day)$/i;

/** "Who was in the launch meeting?" */
export const whoWasThere: Order = {
  takes: ({ sentence }) => ASKED.test(sentence) || MET.test(sentence),
  carryOut: async (request, sources, reply) => {
    const { meetings } = findMeetings({ ...request, wanted: { ...request.wanted, kind: 'meeting' } }, sources);
    const asked = MET.test(request.wanted.sentence) ? meetings.toReversed() : meetings.slice(0, 1);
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
