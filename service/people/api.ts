import * as v from 'valibot';
import { ERROR_SPEAKER_CHANGED } from '../../common/server/errors.ts';
import { ownLabelId } from '../../common/speakers.ts';
import { isVisibleText } from '../../common/visible-text.ts';
import type { ServiceContext } from '../context.ts';
import { ApiFailure } from '../http.ts';
import { integer, optionalInteger, optionalText, requiredText, text } from '../input.ts';
import { labelIdOf, type Person } from './people.ts';
import { SpeakerQuestions } from './questions.ts';
import type { Write } from './speakers.ts';

const USUAL_PAGE = 20;
const LONGEST_PAGE = 100;
const LONGEST_NAME = 200;

const TargetSearch = v.object({ query: v.nullish(text, ''), cursor: v.nullish(text, null), limit: optionalInteger });

const SpeakerWrite = { chat_id: integer, asr_label: requiredText, segment_id: optionalText, idempotency_key: requiredText };

const Target = v.variant('target_kind', [
  v.object({ target_kind: v.literal('people_self') }),
  v.object({ target_kind: v.literal('manual_label'), label_id: text }),
  v.object({
    target_kind: v.literal('new_manual_label'),
    display_name: v.pipe(requiredText, v.maxLength(LONGEST_NAME, '"%s" is too long'), v.check(isVisibleText, '"%s" is missing')),
  }),
]);

const Assignment = v.object({ ...SpeakerWrite, target: Target, proposal_id: optionalText });
const Removal = v.object(SpeakerWrite);

const toTarget = (account: number, person: Person) => ({
  target_kind: person.is_self ? 'people_self' : 'manual_label',
  display_name: person.name,
  label_id: labelIdOf(account, person),
});

/** Lets users say who speaks in their listenings. */
export function people(context: ServiceContext): void {
  const { agent, broker, listenings, people, guests, speakers } = context;
  const questions = new SpeakerQuestions(context);

  const toWrite = (account: number, { chat_id, asr_label, segment_id, idempotency_key }: v.InferOutput<typeof Removal>): Write => {
    const session = listenings.require(account, { chatId: chat_id });
    const paragraph = segment_id === undefined ? undefined : Number(segment_id);
    return { session, speaker: { label: asr_label, paragraph }, key: idempotency_key };
  };

  const personOf = ({ session, speaker }: Write, target: v.InferOutput<typeof Target>): Person | undefined => {
    const { account } = session;
    const isLabel = target.target_kind === 'manual_label';
    if (target.target_kind === 'people_self' || (isLabel && target.label_id === ownLabelId(account))) return people.self(account);
    if (isLabel) return people.find(account, Number(target.label_id));
    const { display_name } = target;
    // The same name means the same person, unless they speak there already.
    const others = [...speakers.names(session).bySpeaker].filter(([label]) => label !== speaker.label);
    const known = people.namesakes(account, display_name).find(({ id }) => !others.some(([, other]) => other.id === id));
    const person = known ?? people.add(account, display_name);
    if (people.recall(account, display_name)) {
      // Somebody who was deleted is wanted again, with all that calendars know of them.
      people.change(person, { is_wanted: 1 });
      broker.afterCommit(() => guests.readAgain(account));
    }
    return person;
  };

  agent
    .on('POST /agent/memory-speaker-targets-search', TargetSearch, ({ account, body: { query, cursor, limit } }) => {
      const size = Math.min(Math.max(limit ?? USUAL_PAGE, 1), LONGEST_PAGE);
      const found = people.search(account, query, size, cursor);
      return { items: found.people.map((person) => toTarget(account, person)), next_cursor: found.next };
    })
    .on('POST /agent/people-card-assign', Assignment, ({ account, body }) => {
      const write = toWrite(account, body);
      const { proposal_id, target } = body;
      const person = speakers.assign(write, () => {
        if (proposal_id && !questions.isOpen(write.session, proposal_id, write.speaker.label))
          throw new ApiFailure(ERROR_SPEAKER_CHANGED, 'this question is answered');
        return personOf(write, target);
      });
      return { label_id: labelIdOf(account, person), display_name: person.name };
    })
    .on('POST /agent/people-card-unassign', Removal, ({ account, body }) => {
      speakers.unassign(toWrite(account, body));
      return {};
    });
}
