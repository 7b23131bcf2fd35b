import type { HomeDelivery, HomeDeliveryItem, HomeRoutineOutput } from '../../common/home-feed.ts';
import { sayAsPages } from '../i18n/texts.ts';
import { plain } from '../language/write-markdown.ts';
import { type Output, quoteOf, runIdOf } from '../routines/outputs.ts';
import { withoutSpeaker } from '../routines/report.ts';
import type { HomeEntry, HomeSource, HomeSources } from './source.ts';

/** What routines have found while Zelu listened. It opens where it was said. */

const isTold = ({ state, type }: Output) => state === 'told' && type !== 'file';

const deliveryOf = ({ id, routine }: Output): HomeDelivery => ({
  ...{ kind: 'routine_delivery', routine_id: String(routine), delivery_id: String(id) },
});

/** The place on the timeline of the session; without a number where the user has the routine show nothing there. */
export function placeOf(output: Output, { listenings, timelines }: HomeSources): HomeDeliveryItem['listening_navigation'] {
  const { account, id, type, object_id, listening } = output;
  const session = listening === null ? undefined : listenings.find(account, { listeningId: listening });
  if (!session) return undefined;
  const row = timelines.find(session, type === 'todo' ? `todo-${object_id}` : `${type}-${id}`);
  return { listening_id: session.id, listening_chat_id: session.chat, ...(row && { timeline_seq: row.seq }) };
}

/** A to-do says whose it is, and changes when people correct themselves. The words alone would read as if the user had promised them. */
const tell = (output: Output, { todos }: HomeSources): string =>
  (output.type === 'todo' ? todos.some(output.account, [output.object_id])[0]?.content : undefined) ?? quoteOf(output);

/** "Paul: send the slides" comes behind what the user has to do. */
function ownFirst(outputs: readonly Output[], sources: HomeSources): Output[] {
  const isOfOther = (output: Output) => {
    const text = tell(output, sources);
    return Number(output.type === 'todo' && text !== withoutSpeaker({ text }));
  };
  return outputs.toSorted((a, b) => isOfOther(a) - isOfOther(b));
}

/** A line for each routine, with what tells the user most. */
export function foundIn(listening: number, sources: HomeSources): HomeRoutineOutput[] {
  const told = ownFirst(sources.routines.outputs.ofListening({ id: listening }).filter(isTold), sources);
  const firsts = told.filter(({ routine }, place) => told.findIndex((other) => other.routine === routine) === place);
  return firsts.map((first) => {
    const others = told.filter(({ routine }) => routine === first.routine).length - 1;
    const title = `${tell(first, sources)}${others > 0 ? ` (+${others})` : ''}`;
    const target = { delivery: deliveryOf(first), anchor: { kind: 'body' }, chat_id: null, message_id: null } as const;
    return { routine_id: String(first.routine), title, icon_url: null, target };
  });
}

function toEntry(last: Output, sources: HomeSources): HomeEntry {
  const { id, account, routine, listening, created_at: time } = last;
  const { chats, routines } = sources;
  const delivery = deliveryOf(last);
  const show: HomeEntry['show'] = () => {
    const place = placeOf(last, sources);
    if (!place?.listening_chat_id) return undefined;
    const found = routines.outputs.ofListening({ id: Number(listening) }).filter((each) => isTold(each) && each.routine === routine);
    const outputs = ownFirst(found, sources);
    return {
      shown: {
        ...{
          kind: 'routine_delivery',
          delivery,
          title: chats.find(account, place.listening_chat_id)?.title || sayAsPages('recap.untitled'),
        },
        ...{ summary: outputs.map((each) => plain(tell(each, sources))).join(' · '), primary_artifact: null, artifact_count: 0 },
        ...{ owner_routine: null, listening_navigation: place, detail: { kind: 'delivery', delivery, tab: 'body' }, chat: null },
      },
      marks: { read_state: last.is_viewed ? 'read' : 'unread' },
    };
  };
  const markRead = () => routines.markViewed(account, String(routine), runIdOf(last), String(id));
  return { id, time, item_id: `${NAME}-${routine}.${listening}`, show, markRead };
}

const NAME = 'heard';

/** Sessions have what was found below them. Who looks at one routine alone gets an item for each session. */
export const heardInSessions: HomeSource = {
  name: NAME,
  list: ({ account, routine }, after, limit, sources) =>
    routine === undefined
      ? []
      : sources.routines.outputs.lastOfSessions(account, routine, after, limit).map((output) => toEntry(output, sources)),
  find: (account, id, sources) => {
    const [routine = '', listening = ''] = id.split('.');
    const last = sources.routines.outputs.ofRoutine(account, routine, 1, { listening: Number(listening) })[0];
    return last && toEntry(last, sources);
  },
};
