import { listed } from '../language/wording.ts';
import { plain } from '../language/write-markdown.ts';
import type { Order } from './abilities.ts';
import { sessionLink } from './links.ts';
import { findMeetings } from './which-session.ts';

const ASKED =
  /^(?!.*\bon call\b)who(?:(?:['’]s| is| was| were)(?: also| all| there)?| took part| joined| attended| came)(?: (?:in|at|to))? .*\b(?:meeting|call|session|interviews?)\b/i;

/** "Who was in the launch meeting?" */
export const whoWasThere: Order = {
  takes: ({ sentence }) => ASKED.test(sentence),
  carryOut: async (request, sources, reply) => {
    const [meeting] = findMeetings({ ...request, wanted: { ...request.wanted, kind: 'meeting' } }, sources).meetings;
    if (!meeting) return false;
    const names = [...sources.speakers.names(meeting.session).bySpeaker.values()].map(({ name }) => plain(name));
    const title = sessionLink(meeting.chat);
    await reply.write(
      names.length > 0
        ? `In ${title}, ${listed(names)} spoke, besides you.`
        : `I don’t know who spoke in ${title}. You can name the speakers in its transcript.`,
    );
    return true;
  },
};
