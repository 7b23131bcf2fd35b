import { setImmediate as nextTurn } from 'node:timers/promises';
import type {
  ListedPerson,
  PeopleMergeAnswer,
  PersonDocumentAnswer,
  PersonDocumentChanged,
  PersonDocumentEdit,
} from '../../common/server/api/people.ts';
import { ERROR_INVALID_FIELD, ERROR_STALE_REVISION } from '../../common/server/errors.ts';
import { isVisibleText } from '../../common/visible-text.ts';
import type { ServiceContext } from '../context.ts';
import { ApiFailure, NOT_FOUND } from '../http.ts';
import { fold } from '../language/stem.ts';
import { capitalized } from '../language/wording.ts';
import type { Session } from '../listening/sessions.ts';
import { factOf, insertFact, readText, toAnswer } from '../memory/document-text.ts';
import { areSame, type DocumentLine, HANDWRITTEN, MemoryDocuments, type Portrait, type StoredDocument } from '../memory/documents.ts';
import { lettersOf, Sections } from '../memory/sections.ts';
import type { SourceStores } from '../memory/sources.ts';
import { migrate, writeIfRoom } from '../store.ts';
import { type Encounter, encountersOf } from './encounters.ts';
import type { Guests } from './guests.ts';
import type { KnownPerson } from './people.ts';
import { isHeard, portraitOf } from './portrait.ts';
import type { SpokenPromises } from './promises.ts';
import { closestTo, isClose, isTalkedAbout, relationOf, tellsOfSomebody, toldOf } from './told.ts';

const MIGRATIONS = [
  // What a document was told once doesn't come again when the user deletes it there.
  `CREATE TABLE told_of_person (
    account INTEGER NOT NULL,
    person INTEGER NOT NULL REFERENCES person ON DELETE CASCADE,
    ref TEXT NOT NULL,
    PRIMARY KEY (person, ref)
  ) STRICT, WITHOUT ROWID`,
];

type SectionKey = 'about' | 'meetings' | 'promises' | 'names';
const SECTIONS = new Sections<SectionKey>({
  about: 'person.section.about',
  meetings: 'person.section.meetings',
  promises: 'person.section.promises',
  names: 'person.section.names',
});

/** Whom the user has met or answered once may never come again, unless the user talks about them, or one of them has promised the other something. */
const FEWEST_MEETINGS = 2;
/** More documents than that are brought up to date one after the other, while others get their turn. */
const SOME = 50;

/** What the user has promised stands beside what others have. */
export const OWN_PROMISE = 'You: ';

const INVITED = 'Invited: ';

/** Something that is known of a person, by a name that stays the same. */
interface KnownFact {
  readonly ref: string;
  readonly section: SectionKey;
  readonly text: string;
  readonly date: number;
  readonly source: 'listening' | 'calendar' | 'chat';
}

interface Opened {
  readonly person: KnownPerson;
  readonly document: StoredDocument;
  readonly lines: readonly DocumentLine[];
}

/** A line of somebody's document, as searches find it. */
export interface PersonLine {
  readonly person: KnownPerson;
  readonly id: number;
  readonly text: string;
  readonly date: number;
}

type Sources = Pick<
  ServiceContext,
  'store' | 'broker' | 'aboutYou' | 'chats' | 'connectors' | 'listenings' | 'people' | 'speakers' | 'topics' | 'identity'
> &
  SourceStores & {
    readonly guests: Guests;
    readonly promises: SpokenPromises;
  };

/** A document for everybody whom a user meets more than once, or meets and talks about, which Zelu fills in and the user can change. */
export class PersonDocuments {
  readonly #documents: MemoryDocuments;
  readonly #sources: Sources;
  readonly #merges: ((target: KnownPerson, others: readonly KnownPerson[]) => void)[] = [];
  /** By which last session it is known who is close to a user: to read all their notes for it takes its time. */
  readonly #heardOfClosest = new Map<number, number>();

  constructor(sources: Sources) {
    migrate(sources.store, 'person documents', MIGRATIONS);
    this.#documents = new MemoryDocuments(sources.store, sources.broker);
    this.#sources = sources;
    sources.connectors.forgetAlso((account, app) => {
      for (const id of sources.guests.forgetApp(account, app)) {
        const person = sources.people.details(account, id);
        if (person) this.#update(person);
      }
    });
    sources.aboutYou.changeAlso((account) => {
      this.#heardOfClosest.delete(account);
      sources.people.setUnmetStale(account);
    });
    sources.chats.clearAlso(({ account, id }) => {
      const session = sources.listenings.find(account, { chatId: id });
      if (session) sources.speakers.touch(session.id);
    });
    sources.chats.messages.writeAlso(({ account }, message) => {
      if (tellsOfSomebody(account, message, sources)) sources.chats.messages.remember(message);
    });
    sources.chats.messages.noteAlso((account, id) => {
      this.#heardOfClosest.delete(account);
      const note = sources.chats.messages.note(account, id);
      if (note !== undefined) sources.people.setNamedStale(account, note);
    });
  }

  /** Somebody as the list has them. */
  card(person: KnownPerson): ListedPerson {
    const document = this.#documents.find(person.account, String(person.id), 0);
    return {
      person_id: String(person.id),
      display_name: person.name,
      headline: person.headline || (person.is_listed ? capitalized(relationOf(person, this.#sources) ?? '') : ''),
      avatar: person.avatar,
      md_state: this.#documents.hasFacts(document) ? 'ready' : 'empty',
      md_updated_at: document.updated_at,
      updated_at: Math.max(document.updated_at, person.met_at),
      content_changed_at: document.updated_at,
    };
  }

  /** Somebody's document as it is. Without one, they have none yet. */
  read(account: number, id: number): PersonDocumentAnswer {
    return this.#answer(this.#open(this.#require(account, id)));
  }

  /** Who somebody is, how often the user has met them, and about what. */
  portrait(person: KnownPerson, { lines }: Pick<Opened, 'lines'> = this.#openStored(person)): Portrait {
    const [encounters, answers] = [encountersOf(person, this.#sources), this.#sources.guests.answersTo(person)];
    // Users write "Your turn to host", too, and meetings have such titles.
    const told = lines.filter(({ source }) => source === 'chat');
    const [relation] = told.flatMap(({ text }) => /^Your (?<relation>\p{Ll}.*)$/u.exec(text)?.groups?.relation ?? []);
    return portraitOf(person, { encounters, answers, relation }, this.#sources);
  }

  /** The lines that hold one of the words and stand nowhere else: what the user has written about somebody. */
  search(account: number, words: readonly string[], limit: number): PersonLine[] {
    const { store, people } = this.#sources;
    if (words.length === 0) return [];
    const rows = store.prepare<[object], Omit<PersonLine, 'person'> & { readonly person: number }>(
      `SELECT person.id AS person, memory_line.id, text, date FROM memory_line
         JOIN memory_document ON memory_document.id = document JOIN person ON subject = CAST(person.id AS TEXT)
       WHERE memory_line.account = :account AND subject <> '' AND is_heading = 0 AND message = '' AND is_listed = 1
         AND (${words.map((_, at) => `instr(lower(text), :word${at}) > 0`).join(' OR ')})
       ORDER BY date DESC LIMIT :limit`,
    );
    const values = Object.fromEntries(words.map((word, at) => [`word${at}`, word.toLowerCase()]));
    return rows.all({ ...values, account, limit }).flatMap((row) => {
      const person = people.details(account, row.person);
      return person ? [{ ...row, person }] : [];
    });
  }

  // What the user changes

  /** Gives somebody the text, the headline and the name that the user has saved. What is there already counts as saved. */
  replace(account: number, edit: PersonDocumentEdit & { readonly action: 'replace' }): PersonDocumentChanged {
    const { broker, people, speakers } = this.#sources;
    return broker.commit(() => {
      // What has come since the user began is written after that, and hinders nobody.
      const opened = this.#openStored(this.#require(account, Number(edit.person_id)));
      const { person, document, lines } = opened;
      const typed = SECTIONS.withTyped(readText(edit.text, lines).lines);
      const title = edit.title?.trim() ?? '';
      const name = isVisibleText(title) ? title : person.name;
      const headline = edit.headline?.trim() ?? person.headline;
      const isSame = areSame(typed, lines);
      if (isSame && name === person.name && headline === person.headline) return { ...this.#answer(opened), ambiguous_lines: [] };
      this.#requireRevision(opened, edit.rev);
      const first = typed.findIndex(({ is_heading }) => is_heading);
      const ambiguous = typed.slice(0, first < 0 ? typed.length : first).map(({ text }) => text);
      if (ambiguous.length > 0) return { ...this.#answer(opened), ambiguous_lines: ambiguous };

      if (!isSame) people.setAliases(person, namesIn(this.#documents.lines(this.#documents.write(document, typed))));
      if (name !== person.name || headline !== person.headline) people.change(person, { name, headline });
      if (name !== person.name) for (const session of speakers.sessionsOf(person)) speakers.tell(session);
      return { ...this.read(account, person.id), ambiguous_lines: [] };
    });
  }

  /** Takes what was proposed in place of the user's line, or keeps that line for good. */
  resolve(account: number, edit: PersonDocumentEdit & { readonly action: 'resolve_conflict' }): PersonDocumentChanged {
    return this.#sources.broker.commit(() => {
      const opened = this.#openStored(this.#require(account, Number(edit.person_id)));
      const { document, lines } = opened;
      const proposal = this.#documents.proposals(document).find(({ id, is_rejected }) => String(id) === edit.entry_id && !is_rejected);
      if (!proposal) throw new ApiFailure(NOT_FOUND, 'this line is gone');
      this.#requireRevision(opened, edit.rev);
      if (edit.accept) {
        this.#documents.write(
          document,
          lines.map((line) => (line.id === proposal.line ? factOf(proposal.text, proposal) : line)),
        );
      } else this.#documents.reject(proposal);
      return { ...this.read(account, Number(edit.person_id)), ambiguous_lines: [] };
    });
  }

  /** Proposes a text in place of the line that says something. */
  propose(account: number, id: number, line: string, text: string): void {
    const { document, lines } = this.#open(this.#require(account, id));
    const meant = lines.find((each) => each.text === line);
    if (!meant) throw new ApiFailure(NOT_FOUND, 'there is no such line');
    this.#documents.propose(document, meant.id, text, { date: meant.date, source: 'listening', source_label: '', message: '' });
  }

  rename(account: number, id: number, name: string): void {
    const { broker, people, speakers } = this.#sources;
    broker.commit(() => {
      const person = this.#require(account, id);
      if (name === person.name) return;
      people.change(person, { name });
      for (const session of speakers.sessionsOf(person)) speakers.tell(session);
    });
  }

  /** Answers the path of the photo before. */
  setAvatar(account: number, id: number, avatar: string): string {
    const person = this.#require(account, id);
    this.#sources.people.change(person, { avatar });
    return person.avatar;
  }

  /** For a feature that keeps something of people. It is called within the write that merges them. */
  mergeAlso(merge: (target: KnownPerson, others: readonly KnownPerson[]) => void): void {
    this.#merges.push(merge);
  }

  /** Makes one person of several. All that each of them has stays. */
  merge(account: number, ids: readonly number[], targetId: number, newName?: string): PeopleMergeAnswer {
    const { broker, people, speakers, guests, identity } = this.#sources;
    return broker.commit(() => {
      const target = this.#require(account, targetId);
      const all = new Map(ids.map((id) => this.#require(account, id)).map((person) => [person.id, person]));
      if (!all.delete(target.id)) throw new ApiFailure(ERROR_INVALID_FIELD, '"target_person_id" is none of "person_ids"');
      const others = [...all.values()];
      const name = newName?.trim() || target.name;
      const sessions = (name === target.name ? others : [target, ...others]).flatMap((person) => speakers.sessionsOf(person));
      this.#join(target, others);
      for (const merge of this.#merges) merge(target, others);
      guests.merge(target, others);
      speakers.merge(target, others);
      people.merge(target, others);
      if (name !== target.name) people.change(target, { name });
      for (const session of new Map(sessions.map((each) => [each.id, each])).values()) speakers.tell(session);
      const merged = this.#require(account, target.id);
      // Nobody shows the other photos any more.
      for (const { avatar } of others) if (avatar !== merged.avatar) identity.pictures.remove(account, avatar);
      this.#update(merged);
      return { person_id: String(target.id), display_name: name };
    });
  }

  /** Moves the lines of others to one document. */
  #join(target: KnownPerson, others: readonly KnownPerson[]): void {
    const { store } = this.#sources;
    const opened = this.#open(target);
    let { lines } = opened;
    const move = store.prepare('UPDATE OR IGNORE told_of_person SET person = ? WHERE person = ?');
    for (const other of others) {
      const theirs = this.#open(other);
      let heading: DocumentLine | undefined;
      for (const line of theirs.lines) {
        if (line.is_heading) {
          const same = ({ is_heading, key, text }: DocumentLine) =>
            is_heading && (line.key ? key === line.key : lettersOf(text) === lettersOf(line.text));
          heading = lines.find(same) ?? { ...line, id: 0 };
          continue;
        }
        const isKnown = lines.some(
          ({ is_heading, message, text }) => !is_heading && (line.message ? message === line.message : text === line.text),
        );
        if (!isKnown && heading) lines = insertFact({ ...line, id: 0 }, heading, lines, { isNewestFirst: heading.key !== '' });
      }
      move.run(target.id, other.id);
      if (theirs.document.id) this.#documents.remove(theirs.document);
    }
    if (lines !== opened.lines) this.#documents.write(opened.document, lines);
  }

  /** Answers the paths of the photos that nobody shows any more. Whoever has become one with somebody else is gone: the other stays. */
  delete(account: number, ids: readonly number[]): string[] {
    const { broker, people, speakers } = this.#sources;
    return broker.commit(() => {
      const there = ids.flatMap((id) => people.details(account, id) ?? []).filter(({ id }) => ids.includes(id));
      if (there.length === 0) throw new ApiFailure(NOT_FOUND, 'these people are gone');
      const sessions = new Map<number, Session>();
      for (const person of there) {
        for (const session of speakers.sessionsOf(person)) sessions.set(session.id, session);
        speakers.forgetPerson(person);
        this.#documents.remove(this.#documents.find(account, String(person.id), 0));
        people.forget(person);
      }
      for (const session of sessions.values()) speakers.tell(session);
      return there.map(({ avatar }) => avatar).filter(Boolean);
    });
  }

  // What Zelu knows

  /** Gives somebody a document whom the user asks about. Answers nothing where nothing is known of them. */
  want(account: number, person: KnownPerson): KnownPerson | undefined {
    if (!person.is_listed && this.portrait(person).text !== '') {
      this.#sources.people.change(person, { is_wanted: 1 });
      this.#update(this.#require(account, person.id));
    }
    const wanted = this.#sources.people.details(account, person.id);
    return wanted?.is_listed ? wanted : undefined;
  }

  /** Brings all documents up to date, while others get their turn. */
  async updateAll(account: number): Promise<void> {
    while (this.#sources.store.open && this.update(account)) await nextTurn();
  }

  /** Brings some documents up to date with all that was heard since. Answers whether there may be more of them. */
  update(account: number): boolean {
    const { people, guests } = this.#sources;
    if (!guests.isReading(account)) guests.catchUp(account);
    writeIfRoom(() => this.#findClosest(account));
    const stale = people.stale(account, SOME);
    // A full disk must not keep anybody from reading.
    const write = () => {
      for (const person of stale) this.#update(person);
    };
    if (stale.length > 0) writeIfRoom(() => this.#sources.broker.commit(write));
    return stale.length === SOME;
  }

  /** Nobody meets their own family in a calendar: who is close is known by what the user tells. */
  #findClosest(account: number): void {
    const { people, store } = this.#sources;
    const findLast = store.prepare<[number], number>('SELECT ifnull(max(id), 0) FROM listening WHERE account = ? AND end_at > 0').pluck();
    const last = findLast.get(account) ?? 0;
    if (this.#heardOfClosest.get(account) === last) return;
    // Who was close by some notes may be nobody by the next ones.
    people.setUnmetStale(account);
    for (const name of closestTo(account, this.#sources)) {
      const known = people.namesakes(account, name)[0] ?? people.met(account, { name, email: '' });
      const person = known && people.details(account, known.id);
      if (person && !person.is_listed) people.setStale(person);
    }
    this.#heardOfClosest.set(account, last);
  }

  #update(person: KnownPerson): void {
    const { store, people, guests, promises } = this.#sources;
    const encounters = encountersOf(person, this.#sources);
    const opened = this.#openStored(person);
    const isOwn = person.headline !== '' || person.avatar !== '' || opened.lines.some(({ source }) => source === HANDWRITTEN);
    const { times, last_at } = guests.answersTo(person);
    const met = encounters.length + times;
    const isAwaited = () => promises.given(person).length + promises.givenByUserTo(person).length > 0;
    const isKnown =
      met >= FEWEST_MEETINGS || (met > 0 && (isAwaited() || isTalkedAbout(person, this.#sources))) || isClose(person, this.#sources);
    const is_listed = Number(isKnown || person.is_wanted || (person.is_listed && isOwn));
    if (is_listed) this.#tell(opened, this.#factsOf(person, encounters));
    else if (opened.document.id) {
      this.#documents.remove(opened.document);
      store.prepare('DELETE FROM told_of_person WHERE person = ?').run(person.id);
    }
    people.setCurrent(person, { is_listed, met_at: Math.max(encounters.at(-1)?.starts_at ?? 0, last_at) });
    if (is_listed || encounters.length + times > 0) return;
    people.removeUnknown(person);
    // Who was known by the first name alone is somebody with a surname by now, whom all notes mean from here on.
    const named = people.called(person.account, [person.name]);
    if (named && named.id !== person.id) people.setStale(named);
  }

  #factsOf(person: KnownPerson, encounters: readonly Encounter[]): KnownFact[] {
    const date = encounters.at(-1)?.starts_at ?? 0;
    const { people } = this.#sources;
    const names = [person.name, person.name.split(' ', 1)[0] ?? '', ...people.aliases(person)].map(lettersOf);
    const isSameInvitation = (one: Encounter, other: Encounter) => !isHeard(other) && lettersOf(one.title) === lettersOf(other.title);
    // A meeting that is only called "Anna" tells nothing on Anna's page.
    const telling = encounters.filter(
      (encounter, at) =>
        !names.includes(lettersOf(encounter.title)) &&
        (isHeard(encounter) || !encounters.slice(0, at).some((earlier) => isSameInvitation(encounter, earlier))),
    );
    return [
      ...toldOf(person, this.#sources).map((told): KnownFact => ({ ...told, section: 'about', source: 'chat' })),
      ...telling.map((encounter): KnownFact => {
        const { ref, title, starts_at } = encounter;
        const known = { ref, section: 'meetings', date: starts_at } as const;
        return isHeard(encounter)
          ? { ...known, text: title, source: 'listening' }
          : { ...known, text: `${INVITED}${title}`, source: 'calendar' };
      }),
      ...this.#sources.promises.of(person).map(({ id, text, said_at }): KnownFact => {
        return { ref: `promise/${id}`, section: 'promises', text: `“${text}”`, date: said_at, source: 'listening' };
      }),
      ...this.#sources.promises.ofUserTo(person).map(({ id, text, said_at }): KnownFact => {
        return { ref: `own-promise/${id}`, section: 'promises', text: `${OWN_PROMISE}“${text}”`, date: said_at, source: 'listening' };
      }),
      ...people.aliases(person).map((text): KnownFact => {
        return { ref: `name/${fold(text)}`, section: 'names', text, date, source: 'listening' };
      }),
    ];
  }

  /** Writes what is new into a document, corrects what has another name now, and takes out what no longer holds. */
  #tell({ person, document, lines: before }: Opened, facts: readonly KnownFact[]): void {
    const { store } = this.#sources;
    const { account, id } = person;
    const known = new Map(facts.map((fact) => [fact.ref, fact]));
    const told = new Set(store.prepare<[number], string>('SELECT ref FROM told_of_person WHERE person = ?').pluck().all(id));
    let lines: readonly DocumentLine[] = before.flatMap((line) => {
      const fact = known.get(line.message);
      if (line.message === '' || fact?.text === line.text) return [line];
      return fact ? [{ ...line, text: fact.text, markdown: factOf(fact.text, line).markdown }] : [];
    });
    const isSaid = ({ section, text }: KnownFact) =>
      section === 'names' && namesIn(lines).some((name) => lettersOf(name) === lettersOf(text));
    const add = store.prepare('INSERT INTO told_of_person VALUES (?, ?, ?)');
    for (const fact of facts) {
      if (told.has(fact.ref)) continue;
      add.run(account, id, fact.ref);
      if (isSaid(fact)) continue;
      const { section, text, date, source, ref: message } = fact;
      const heading = SECTIONS.of(section, lines);
      lines = insertFact(factOf(text, { date, source, source_label: '', message }), heading, lines, { isNewestFirst: section !== 'names' });
    }
    const remove = store.prepare('DELETE FROM told_of_person WHERE person = ? AND ref = ?');
    for (const ref of told) if (!known.has(ref)) remove.run(id, ref);
    this.#documents.write(document, lines);
  }

  // The document

  #require(account: number, id: number): KnownPerson {
    const person = this.#sources.people.details(account, id);
    if (!person) throw new ApiFailure(NOT_FOUND, 'this person is gone');
    return person;
  }

  /** With all that is known by now. */
  #open(person: KnownPerson): Opened {
    this.#sources.broker.commit(() => this.#update(person));
    return this.#openStored(this.#require(person.account, person.id));
  }

  #openStored(person: KnownPerson): Opened {
    const document = this.#documents.find(person.account, String(person.id), 0);
    return { person, document, lines: document.id ? this.#documents.lines(document) : SECTIONS.all() };
  }

  #requireRevision(opened: Opened, rev: string): void {
    if (revisionOf(opened) === rev) return;
    throw new ApiFailure(ERROR_STALE_REVISION, 'the document has changed meanwhile', { status: 409, data: { page: this.#answer(opened) } });
  }

  #answer(opened: Opened): PersonDocumentAnswer {
    const { person, document, lines } = opened;
    const portrait = this.portrait(person, opened);
    const summary = { state: portrait.text ? 'ready' : 'none', text: portrait.text || null, highlights: portrait.highlights } as const;
    const head = { name: person.name, identity: person.headline, summary };
    const { markdown, sections, entries } = toAnswer(document, person.name, lines, this.#documents.proposals(document), head);
    return {
      person_id: String(person.id),
      rev: revisionOf(opened),
      display_name: person.name,
      headline: person.headline,
      avatar: person.avatar,
      updated_at: document.updated_at,
      markdown,
      sections,
      entries: entries.map(({ profile_id, section, text, date, source, source_label }) => {
        return { entry_id: profile_id, section, text, date, source, source_label };
      }),
      conflicts: entries.flatMap(({ profile_id, section, conflict }) =>
        conflict ? [{ candidate_id: conflict.profile_id, section, target_entry_id: profile_id, text: conflict.text }] : [],
      ),
      summary,
    };
  }
}

const revisionOf = ({ document, person }: Opened): string => `${document.rev}.${person.edits}`;

/** By which other names somebody is known, as the document says it. */
function namesIn(lines: readonly DocumentLine[]): string[] {
  let section = '';
  return lines.flatMap(({ is_heading, key, text }) => {
    if (is_heading) section = key;
    return !is_heading && section === 'names' ? text : [];
  });
}
