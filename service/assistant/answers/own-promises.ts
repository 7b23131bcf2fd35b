import { markdownLines } from '../../language/read-markdown.ts';
import type { Period } from '../../language/when.ts';
import { quote } from '../../language/write-markdown.ts';
import { speakerLabel } from '../../people/speakers.ts';
import type { Recap } from '../../recaps/recaps.ts';
import { headingsOf } from '../../recaps/text.ts';
import { recapLink } from '../links.ts';
import type { Request, Sources } from '../searches/searches.ts';

/** Tells what the user has promised in all their meetings, and not only in one, as the recaps quote it. */

/** Nobody waits any more for what was promised before. */
const LAST_SESSIONS = 20;

/** What recaps may call the user. */
function namesOfUser({ account, listening }: Recap, { listenings, speakers }: Sources): string[] {
  const session = listenings.find(account, { listeningId: listening });
  if (!session) return [];
  const { bySpeaker, ofUser, inMeeting } = speakers.names(session);
  const given = [...bySpeaker.values()].flatMap(({ name, is_self }) => (is_self ? name : []));
  // Where a meeting's program names speakers, the first is the user.
  return [...given, ...ofUser.values(), inMeeting.get(speakerLabel(1)) ?? []].flat();
}

/** What the user takes on in a line that may begin with somebody else: "Somebody has to ask Ben. Ada: I will." */
function ownIn(line: string, names: readonly string[]): string | undefined {
  const [said] = names.flatMap((name) => ` ${line}`.split(` ${name}: `).slice(1));
  return said && !ANOTHER.test(said) ? said : undefined;
}
const ANOTHER = /[.?!] [^.?!:]+: /;

/** The newest first; nothing where the user has promised nothing, or nobody knows which speaker they are. */
export function tellOwnPromises({ account, now }: Request, sources: Sources, period: Period | undefined): string {
  const headings = headingsOf('promised');
  const recaps = period
    ? sources.recaps.within(account, period.from, period.to).reverse()
    : sources.recaps.ofSessions(account, { time: now + 1, id: 0 }, LAST_SESSIONS);
  const parts = recaps.flatMap((recap) => {
    const names = namesOfUser(recap, sources);
    const promised = markdownLines(recap.body).flatMap(({ heading, text }) => (headings.has(heading) && ownIn(text, names)) || []);
    return promised.length > 0
      ? [`This is what you promised in ${recapLink(recap)}:`, promised.map((text) => `- ${quote(text)}`).join('\n')]
      : [];
  });
  return parts.join('\n\n');
}
