/*
 * Finds pairs of people whose names suggest that they are one person, and turns them into
 * questions for the user. Listing compares names, drops pairs that were rejected or heard in the
 * same recording, and stores a row for each new question, so that it has an id and a reason.
 * Confirming or rejecting then needs that id. The table person_pair is the state shared by all of
 * this, and a merge of people, wherever it starts, moves its rows along.
 */
import { setImmediate as nextTurn } from 'node:timers/promises';
import type { MergeMember, MergeQuestionItem, PeopleMergeAnswer, PeopleQuestionsAnswer } from '../../common/server/api/people.ts';
import type { ServiceContext } from '../context.ts';
import { ApiFailure, NOT_FOUND } from '../http.ts';
import { inQuotes, readSigns } from '../language/write-markdown.ts';
import { understoodIn } from '../recaps/speech.ts';
import { migrate, prepareWrite } from '../store.ts';
import { encountersOf } from './encounters.ts';
import type { KnownPerson } from './people.ts';
import type { PersonDocuments } from './person-documents.ts';
import { isHeard } from './portrait.ts';
import { speakerLabel } from './speakers.ts';

/**
 * UNIQUE catches a repeated pair only in the same order, so lookups have to try both. Its index
 * starts with “one”, which is why “other” has an index of its own. A rejected pair stays as a row,
 * because that row is what keeps the question from coming back.
 */
const MIGRATIONS = [
  `CREATE TABLE person_pair (
    id INTEGER PRIMARY KEY AUTOINCREMENT,
    account INTEGER NOT NULL,
    one INTEGER NOT NULL REFERENCES person ON DELETE CASCADE,
    other INTEGER NOT NULL REFERENCES person ON DELETE CASCADE,
    reason TEXT NOT NULL,
    is_rejected INTEGER NOT NULL DEFAULT 0,
    UNIQUE (one, other)
  ) STRICT;
  CREATE INDEX person_pair_by_account ON person_pair (account);
  CREATE INDEX person_pair_by_other ON person_pair (other)`,
];

/** Nobody answers more of them at once. */
const MOST_PAIRS = 20;
/** What two people have talked about lately tells most. */
const MOST_SESSIONS = 5;

/**
 * A row of the query in list, whose column aliases must match these fields. Comparisons use the
 * folded name, and the plain one is for showing.
 */
interface Candidate {
  readonly id: number;
  readonly name: string;
  readonly folded: string;
  /** The addresses that calendars know, joined; empty without any. */
  readonly addresses: string;
}

interface Pair {
  readonly id: number;
  readonly one: number;
  readonly other: number;
  readonly reason: string;
  readonly is_rejected: number;
}

/** Two who may be one. The first one's name is the fuller one. */
type Two = readonly [one: Candidate, other: Candidate];

/** Whether one letter was changed, left out or added. */
export function differInOneLetter(one: string, other: string): boolean {
  // Spreading splits by code points, so a letter outside the basic plane counts as one.
  const [long, short] = [[...one], [...other]].toSorted((a, b) => b.length - a.length) as [string[], string[]];
  if (long.length - short.length > 1) return false;
  // When the shorter name is the start of the longer one, the missing letter reads as undefined
  // and the place found is the last.
  const at = long.findIndex((letter, place) => letter !== short[place]);
  // Equal names don't differ in one letter, so they give false.
  if (at < 0) return false;
  // With equal lengths a letter is skipped in both, otherwise only in the longer one. “meyer” and
  // “meier” differ at 2 and leave “er” twice; “hofmann” and “hofman” differ at 6 and leave nothing
  // twice.
  const rest = short.slice(long.length === short.length ? at + 1 : at).join('');
  return long.slice(at + 1).join('') === rest;
}

/** All pairs whose names may mean the same person. */
export function pairsIn(people: readonly Candidate[]): Two[] {
  // Only people with the same first name are ever compared, which spares comparing everybody with
  // everybody.
  const byFirstName = new Map<string, { alone: Candidate[]; full: Candidate[] }>();
  for (const person of people) {
    const [first = '', ...rest] = person.folded.split(/\s+/);
    const group = byFirstName.get(first) ?? { alone: [], full: [] };
    byFirstName.set(first, group);
    (rest.length > 0 ? group.full : group.alone).push(person);
  }
  return [...byFirstName.values()].flatMap(({ alone, full }) => {
    const [only] = full;
    // A bare “Anna” is paired with “Anna Berg” only while she is the one Anna with a surname. With
    // “Anna Lund” there too, it could be either, and nothing is asked.
    const short: Two[] = only && full.length === 1 ? alone.map((person) => [only, person]) : [];
    // Starting behind the current place gives each pair once and nobody paired with themselves.
    const alike = [alone, full].flatMap((group) =>
      group.flatMap((one, at) => group.slice(at + 1).flatMap((other): Two[] => (areAlike(one, other) ? [[one, other]] : []))),
    );
    return [...short, ...alike];
  });
}

function areAlike(one: Candidate, other: Candidate): boolean {
  // The same name alone isn't enough: both need addresses, and these must differ.
  if (one.folded === other.folded) return one.addresses !== '' && other.addresses !== '' && one.addresses !== other.addresses;
  const surnames = [one, other].map(({ folded }) => folded.replace(/^\S+\s*/, '')) as [string, string];
  // A name of one word leaves an empty surname and is never alike by spelling.
  return surnames.every(Boolean) && differInOneLetter(...surnames);
}

type Sources = Pick<ServiceContext, 'store' | 'broker' | 'guests' | 'people' | 'speakers' | 'transcripts'> & {
  readonly personDocuments: PersonDocuments;
};

/** Asks the user which people are one person. */
export class MergeQuestions {
  readonly #sources: Sources;

  constructor(sources: Sources) {
    migrate(sources.store, 'merge questions', MIGRATIONS);
    this.#sources = sources;
    sources.personDocuments.mergeAlso((target, others) => {
      // OR IGNORE skips a move that would repeat an existing pair, where a plain UPDATE would fail
      // the merge.
      const moves = ['one', 'other'].map((side) => sources.store.prepare(`UPDATE OR IGNORE person_pair SET ${side} = ? WHERE ${side} = ?`));
      for (const { id } of others) for (const move of moves) move.run(target.id, id);
      // The pair that was just merged now points at one person twice.
      sources.store.prepare('DELETE FROM person_pair WHERE one = other').run();
    });
  }

  async list(account: number): Promise<PeopleQuestionsAnswer> {
    const { store, personDocuments } = this.#sources;
    personDocuments.update(account);
    // The order matters later: groups by first name keep it, so people met last come first and
    // survive the cut at MOST_PAIRS.
    const find = store.prepare<[number], Candidate>(
      `SELECT id, name, folded_name AS folded,
         coalesce((SELECT group_concat(contact) FROM person_contact WHERE person = person.id AND instr(contact, '@')), '') AS addresses
       FROM person WHERE account = ? AND is_self = 0 AND met_at > 0 ORDER BY met_at DESC, id`,
    );
    const open = pairsIn(find.all(account)).flatMap(([one, other]) => {
      const pair = this.#pairOf(one, other);
      return pair?.is_rejected || this.#spokeTogether(one, other) ? [] : [{ pair, one, other }];
    });
    const items: MergeQuestionItem[] = [];
    for (const { pair, one, other } of open.slice(0, MOST_PAIRS)) {
      // A known pair keeps its stored reason; only a new one has its transcripts read.
      const asked = pair ?? this.#add(account, one, other);
      // To read what two people have talked about takes its time.
      if (!pair) await nextTurn();
      // Somebody may have gone during the pauses for earlier pairs, as the candidates were read
      // before them.
      if (!asked) continue;
      const members = [one, other].map((person) => this.#member(account, person));
      items.push({
        ...{ candidate_id: String(asked.id), candidate_type: 'merge', summary: asked.reason },
        ...{ target_person_ids: members.map(({ person_id }) => person_id), members, display_name: one.name },
      });
    }
    // The total counts open pairs beyond the cut: with 25 open, at most 20 are listed and 25
    // reported.
    return { items, pending_total: open.length };
  }

  /** They are the same, and are called so from now on. */
  confirm(account: number, id: string, name: string | undefined): PeopleMergeAnswer {
    const { one, other } = this.#require(account, id);
    return this.#sources.personDocuments.merge(account, [one, other], one, name);
  }

  /** They differ, and nobody asks again. */
  reject(account: number, id: string): void {
    // The pair is looked up first, and that throws for a foreign or unknown id, so the update
    // itself needn't check the account.
    this.#sources.store.prepare('UPDATE person_pair SET is_rejected = 1 WHERE id = ?').run(this.#require(account, id).id);
  }

  #require(account: number, id: string): Pair {
    // The id arrives as text, and SQLite converts it for the comparison with an integer column.
    const find = this.#sources.store.prepare<[string, number], Pair>('SELECT * FROM person_pair WHERE id = ? AND account = ?');
    const pair = find.get(id, account);
    if (!pair) throw new ApiFailure(NOT_FOUND, 'this question is gone');
    return pair;
  }

  #pairOf(one: Candidate, other: Candidate): Pair | undefined {
    // Both orders can exist side by side, and a rejection in either must win, hence the sorting.
    const find = this.#sources.store.prepare<[object], Pair>(
      'SELECT * FROM person_pair WHERE (one = :one AND other = :other) OR (one = :other AND other = :one) ORDER BY is_rejected DESC',
    );
    return find.get({ one: one.id, other: other.id });
  }

  #member(account: number, { id, name }: Candidate): MergeMember {
    const { people, personDocuments } = this.#sources;
    const person = people.details(account, id);
    // Shortens the portrait to a caption: “Ada is your aunt. You met her in May.” becomes “Met her
    // in May”.
    const met = person
      ? personDocuments
          .portrait(person)
          .text.replace(/^\S+ is your [^.]+\. (?=You )/, '')
          .replace(/^You met/, 'Met')
          .replace(/^You were both invited/, 'Invited with you')
          .replace(/\.$/, '')
      : '';
    return { person_id: String(id), display_name: name, description: person?.headline || met };
  }

  /** Answers nothing when one of them has gone meanwhile. */
  #add(account: number, ...two: Two): Pair | undefined {
    const { store, people } = this.#sources;
    const [one, other] = two.map(({ id }) => people.details(account, id));
    // Two ids that lead to the same person by now make no question.
    if (!one || !other || one.id === other.id) return undefined;
    // Updating on conflict makes RETURNING give the row even if it exists, where DO NOTHING would
    // give none. It leaves is_rejected alone.
    const insert = prepareWrite<[object], Pair>(
      store,
      `INSERT INTO person_pair (account, one, other, reason) VALUES (:account, :one, :other, :reason)
       ON CONFLICT DO UPDATE SET reason = :reason RETURNING *`,
    );
    return insert({ account, one: one.id, other: other.id, reason: this.#reasonFor(one, other) });
  }

  /** Nobody talks to themselves. */
  #spokeTogether(one: Candidate, other: Candidate): boolean {
    const find = this.#sources.store.prepare(
      'SELECT 1 FROM speaker_name WHERE person = ? AND listening IN (SELECT listening FROM speaker_name WHERE person = ?)',
    );
    return find.get(one.id, other.id) !== undefined;
  }

  /**
   * The most telling reason wins: a shared topic, then a shared meeting, then just the first name,
   * which pairsIn has already found to be the same.
   */
  #reasonFor(one: KnownPerson, other: KnownPerson): string {
    const [said, saidToo] = [one, other].map((person) => this.#thingsOf(person)) as [Map<string, number>, Map<string, number>];
    // The smaller count tells how far a topic is shared: 9 and 1 give 1, and lose to 3 and 2.
    const shared = [...said].flatMap(([thing, count]) =>
      saidToo.has(thing) ? [{ thing, count: Math.min(count, saidToo.get(thing) ?? 0) }] : [],
    );
    // Among equals the longer wording wins.
    const [most] = shared.toSorted((a, b) => b.count - a.count || b.thing.length - a.thing.length);
    if (most) return `Both talked about ${most.thing}.`;
    const titlesOf = (person: KnownPerson) =>
      encountersOf(person, this.#sources)
        .filter(isHeard)
        .map(({ title }) => title);
    const titles = new Set(titlesOf(one));
    const title = titlesOf(other).find((each) => titles.has(each));
    if (title) return `You met both in ${readSigns(inQuotes(title))}.`;
    return `Both are called ${one.name.split(/\s+/, 1)[0]}.`;
  }

  /** What somebody has talked about, with how often: "the budget". */
  #thingsOf(person: KnownPerson): Map<string, number> {
    const { speakers, transcripts } = this.#sources;
    const counts = new Map<string, number>();
    for (const session of speakers.sessionsOf(person).slice(-MOST_SESSIONS)) {
      const { bySpeaker } = speakers.names(session);
      // Labels belong to a session, so they are resolved anew in each; words without a speaker
      // count for nobody.
      const isTheirs = (speaker: number | undefined) => speaker !== undefined && bySpeaker.get(speakerLabel(speaker))?.id === person.id;
      const own = understoodIn(transcripts.of(session.account, session.id)).filter(({ speaker }) => isTheirs(speaker));
      for (const { words, things } of own.flatMap(({ sentences }) => sentences)) {
        for (const thing of things) {
          // The added space finds the thing at the end of a sentence too, and the one behind it
          // keeps “budget” from matching “the budgets”.
          const named = `${words} `.includes(`the ${thing} `) ? `the ${thing}` : thing;
          counts.set(named, (counts.get(named) ?? 0) + 1);
        }
      }
    }
    return counts;
  }
}
