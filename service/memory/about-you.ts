import type { MemoryDocumentAnswer, MemoryDocumentChanged } from '../../common/server/api/memory-document.ts';
import { ERROR_STALE_REVISION } from '../../common/server/errors.ts';
import type { ServiceContext } from '../context.ts';
import { ApiFailure, NOT_FOUND } from '../http.ts';
import { say, sayInAll } from '../i18n/texts.ts';
import { now, writeIfRoom } from '../store.ts';
import { correctAny, correctNext } from './correct-lines.ts';
import { factOf, insertFact, readText, toAnswer } from './document-text.ts';
import {
  areSame,
  type DocumentLine,
  HANDWRITTEN,
  MemoryDocuments,
  type Origin,
  type Portrait,
  type Proposal,
  SETTINGS,
  type StoredDocument,
} from './documents.ts';
import { type PersonalFact, readFact, type SectionKey } from './fact-forms.ts';
import { portraitOf } from './portrait.ts';
import { lettersOf, Sections } from './sections.ts';
import { nameInSentence } from './topic-name.ts';
import type { Topics } from './topics.ts';

/** Something that another tool knows about the user. */
export interface ImportedFact {
  /** The heading under which the tool has it, in any words; empty where it has none. */
  readonly heading: string;
  /** Plain text of one line. */
  readonly text: string;
}

/** A fact as searches find it. */
export interface KnownFact extends Origin {
  readonly id: number;
  readonly text: string;
  /** The title of its section. */
  readonly section: string;
  /** Since when it holds: the user may have kept it when something else was proposed. */
  readonly confirmed: number;
}

/** The user themselves, among those whom documents are about. */
const USER = '';

const SECTIONS = new Sections<SectionKey>({
  basics: 'aboutYou.section.basics',
  work: 'aboutYou.section.work',
  people: 'aboutYou.section.people',
  preferences: 'aboutYou.section.preferences',
  notes: 'aboutYou.section.notes',
});

/** What the headings of other tools are about. */
const SUBJECTS: readonly (readonly [SectionKey, RegExp])[] = [
  ['work', /\b(?:work|jobs?|career|profession\w*|business|projects?|company)\b/i],
  ['people', /\b(?:people|famil\w+|relati\w+|friends?|team|colleagues?|contacts?)\b/i],
  ['preferences', /\b(?:prefer\w*|styles?|likes?|tastes?|interests?|hobb\w+|tone|communication|instructions?)\b/i],
  ['basics', /\b(?:basics?|identity|personal|demographics?|about|bio\w*|profile|general|location|background)\b/i],
];

const EMAIL = /^e-?mail(?: address)?:/i;
const EMAIL_LABELS = [...sayInAll('aboutYou.email', { address: '' })].map((label) => label.trim());
const isEmail = (text: string): boolean => EMAIL.test(text) || EMAIL_LABELS.some((label) => text.startsWith(label));

/** Of the topics that were active last, the one that most was said of. */
const NEWEST_TOPICS = 5;
/** What a new user does may be a whole sentence. */
const LONGEST_PART = 40;

/** "Name: Ada" */
const withoutLabel = (text: string): string => text.replace(/^[\p{L}\s-]+[:：]\s*/u, '');

const lettersIn = (lines: readonly DocumentLine[]) => new Set(lines.flatMap(({ text, is_heading }) => (is_heading ? [] : lettersOf(text))));

type Sources = Pick<ServiceContext, 'store' | 'broker' | 'identity'> & { readonly topics: Pick<Topics, 'list' | 'moments' | 'wordsOf'> };

interface Opened {
  readonly document: StoredDocument;
  readonly lines: readonly DocumentLine[];
}

/** What Zelu knows about its users: a document for each, which Zelu fills in and the user can change. */
export class AboutYou {
  readonly #documents: MemoryDocuments;
  readonly #sources: Sources;
  readonly #changes: ((account: number) => void)[] = [];

  constructor(sources: Sources) {
    this.#documents = new MemoryDocuments(sources.store, sources.broker);
    this.#sources = sources;
  }

  /** Has a feature write what follows from a change of the document, in the write that changes it. */
  changeAlso(change: (account: number) => void): void {
    this.#changes.push(change);
  }

  /** The document as it is, with a portrait for it. */
  read(account: number): MemoryDocumentAnswer {
    const { document, lines } = this.#open(account);
    const portrait = this.#portraitFor(account, lines);
    if (isStale(document) || document.portrait.text !== portrait.text) {
      // A full disk must not keep anybody from reading.
      writeIfRoom(() => this.#documents.keepPortrait(document, portrait));
    }
    return this.#answer({ document: { ...document, portrait, portrait_rev: document.rev }, lines });
  }

  /** All facts, but for those that follow the settings. */
  facts(account: number): KnownFact[] {
    const { document, lines } = this.#open(account);
    const rejected = this.#documents.proposals(document).filter(({ is_rejected }) => is_rejected);
    const kept = new Map(rejected.map(({ line, date }) => [line, date]));
    let section = '';
    return lines.flatMap((line) => {
      if (line.is_heading) section = line.text;
      return line.is_heading ? [] : [{ ...line, section, confirmed: Math.max(line.date, kept.get(line.id) ?? 0) }];
    });
  }

  /** Whether a message has told something that stands there, or is proposed. */
  hasFrom(account: number, message: string): boolean {
    const { document, lines } = this.#open(account);
    return [...lines, ...this.#documents.proposals(document)].some((told) => messagesOf(told).includes(message));
  }

  /** Whether a message has taken back something that stood there. */
  isCorrectedBy(account: number, message: string): boolean {
    return this.#open(account).lines.some((line) => messagesOf(line).slice(1).includes(message));
  }

  // What the user changes

  /** Gives the document the text that the user has saved. One that says the same already counts as saved, whatever it was before. */
  replace(account: number, text: string, rev: string): MemoryDocumentChanged {
    return this.#sources.broker.commit(() => {
      const { document, lines } = this.#open(account);
      const settled = this.#withSettings(account, lines);
      const { title, lines: read } = readText(text, settled);
      const typed = apartFrom(
        settled.find(({ source }) => source === SETTINGS),
        SECTIONS.withTyped(read),
      );
      const isEmailKept = typed.some(({ source }) => source === SETTINGS);
      const isOwn = ({ source, id, text }: DocumentLine) => source !== SETTINGS && (isEmailKept || id !== 0 || !isEmail(text));
      const wanted = inSections(typed.filter(isOwn));
      const isChanged = !areSame(wanted, lines);
      if (isChanged) requireRevision(document, rev);
      const ignored = Number(title !== this.#nameOf(account)) + Number(!isEmailKept);
      return { ...this.#answer(isChanged ? this.#write(document, wanted) : { document, lines }), changes: { ignored } };
    });
  }

  /** Takes what was proposed in place of the user's line, or keeps that line for good. */
  resolve(account: number, id: string, accept: boolean, rev: string): MemoryDocumentChanged {
    return this.#sources.broker.commit(() => {
      const { document, lines } = this.#open(account);
      const proposal = this.#documents.proposals(document).find((each) => String(each.id) === id && !each.is_rejected);
      if (!proposal) throw new ApiFailure(NOT_FOUND, 'this line is gone');
      requireRevision(document, rev);
      if (!accept) this.#documents.reject(proposal);
      const taken = factOf(proposal.text, proposal);
      const accepted = () => lines.map((line) => (line.id === proposal.line ? taken : line));
      return { ...this.#answer(accept ? this.#write(document, accepted()) : { document, lines }), changes: { ignored: 0 } };
    });
  }

  // What Zelu finds

  /**
   * Notes a fact, unless it is known. Of what has just one value, another one is proposed to the user, unless they say themselves
   * that it puts right what they have told.
   */
  learn(account: number, text: string, section: SectionKey, origin: Origin, isCorrection = false): void {
    this.#sources.broker.commit(() => {
      const { document, lines } = this.#open(account);
      const isKnown = readFact(text)?.only ? false : lettersIn(lines).has(lettersOf(text));
      const learnt = isKnown ? lines : this.#with(factOf(text, origin), SECTIONS.of(section, lines), { document, lines }, isCorrection);
      if (learnt !== lines) this.#write(document, learnt);
    });
  }

  /**
   * Has what the user says take the place of what they told of the same thing, in the message `earlier` that it answers, or at any
   * time. What they have written here is only proposed. Answers those of the `facts` in it that are still to be noted, or nothing
   * where all that was told still holds.
   */
  correct(account: number, said: string, facts: readonly string[], origin: Origin, earlier?: string): readonly string[] | undefined {
    return this.#sources.broker.commit(() => {
      const { document, lines } = this.#open(account);
      const answered = lines.filter((line) => earlier && messagesOf(line).includes(earlier));
      const told = answered.length > 0 ? answered : lines.filter(({ is_heading }) => !is_heading);
      const correctLines = answered.length > 0 ? correctNext : correctAny;
      const { texts, left } = correctLines(
        told.map(({ text }) => text),
        said,
        facts,
      );
      const changed = new Map(told.flatMap((line, at) => (texts[at] === line.text ? [] : [[line, texts[at] ?? '']])));
      const right = lines.flatMap((line) => {
        const text = changed.get(line);
        if (text === undefined) return line;
        if (line.source === HANDWRITTEN) {
          if (text) this.#propose(document, line, text, origin);
          return line;
        }
        const isBoth = answered.length > 0 && !facts.includes(text);
        return text ? factOf(text, isBoth ? { ...origin, message: messagesWith(line, origin) } : origin) : [];
      });
      if (!areSame(right, lines)) this.#write(document, right);
      return changed.size > 0 ? left : undefined;
    });
  }

  /** Nothing that the user has refused before. */
  #propose(document: StoredDocument, { id }: DocumentLine, text: string, origin: Origin): void {
    const isRejected = this.#documents.proposals(document).some((each) => each.is_rejected && lettersOf(each.text) === lettersOf(text));
    if (!isRejected) this.#documents.propose(document, id, text, origin);
  }

  /** What the user does, as they have said it when they were new. */
  learnRole(account: number, role: string): void {
    const origin = { date: now(), source: 'onboarding', source_label: '', message: '' };
    if (role) this.learn(account, say('aboutYou.role', { role }), 'work', origin);
  }

  /**
   * Adds the facts of another tool, which `label` names, such as "Claude Code". Answers how many were new in each section,
   * by its key. What was there already isn't added again.
   */
  addImported(account: number, facts: readonly ImportedFact[], label: string): Readonly<Record<string, number>> {
    const origin: Origin = { date: now(), source: 'import', source_label: label, message: '' };
    return this.#sources.broker.commit(() => {
      const { document, lines: before } = this.#open(account);
      const settings = [this.#nameOf(account), this.#emailOf(account)].map(lettersOf);
      const known = lettersIn(before);
      const added: Record<string, number> = {};
      let lines = before;
      for (const { heading, text } of facts) {
        const letters = lettersOf(text);
        if (!letters || known.has(letters) || settings.includes(lettersOf(withoutLabel(text)))) continue;
        known.add(letters);
        const section = sectionCalled(heading, lines);
        const learnt = this.#with(factOf(text, origin), section, { document, lines });
        if (learnt === lines) continue;
        const name = section.key || String(section.id);
        added[name] = (added[name] ?? 0) + 1;
        lines = learnt;
      }
      if (lines !== before) this.#write(document, lines);
      return added;
    });
  }

  /** Leaves nothing of what these messages told. */
  forgetMessages(account: number, isForgotten: (message: string) => boolean): void {
    this.#forget(account, (told) => messagesOf(told).some(isForgotten));
  }

  forgetFact(account: number, fact: number): void {
    this.#forget(account, ({ line }) => line === fact);
  }

  /** Takes out what goes. What was proposed in place of a line takes it then. */
  #forget(account: number, isGone: (told: Pick<Proposal, 'message'> & { readonly line?: number }) => boolean): void {
    this.#sources.broker.commit(() => {
      const { document, lines } = this.#open(account);
      const proposals = this.#documents.proposals(document);
      const gone = proposals.filter(({ message }) => isGone({ message }));
      for (const proposal of gone) this.#documents.drop(proposal);
      const open = new Map(proposals.flatMap((each) => (each.is_rejected || gone.includes(each) ? [] : [[each.line, each]])));
      const left = lines.flatMap((line) => {
        if (line.is_heading || !isGone({ message: line.message, line: line.id })) return line;
        const next = open.get(line.id);
        return next ? factOf(next.text, next) : [];
      });
      if (!areSame(left, lines)) this.#write(document, left);
    });
  }

  /** The lines with a fact, or the same ones where it is known, or contradicts what was told or written before. */
  #with(fact: DocumentLine, section: DocumentLine, { document, lines }: Opened, isCorrection = false): readonly DocumentLine[] {
    const told = readFact(fact.text);
    const toldIn = (text: string) => lettersOf(readFact(text)?.value ?? text);
    const isValue = ({ text }: Pick<DocumentLine, 'text'>) => toldIn(text) === toldIn(fact.text);
    const others = lines.filter((line) => told !== undefined && isOfSame(readFact(line.text), told));
    const known = others.find(isValue);
    // Nobody's birthday moves: another one puts it right.
    const isRight = isCorrection || (told?.only === 'birthday' && fact.source === 'chat');
    const own = others.find((line) => !isReplaced(line, fact) && !(isRight && line.source !== HANDWRITTEN));
    if (known) this.#documents.withdraw(known.id);
    else if (told?.only === '' || others.length === 0) return insertFact(fact, section, lines);
    else if (!own) return lines.map((line) => (line === others[0] ? fact : line));
    else if (!this.#documents.proposals(document).some((each) => each.is_rejected && isValue(each)))
      this.#documents.propose(document, own.id, fact.text, fact);
    return lines;
  }

  // The document

  #open(account: number): Opened {
    const since = this.#sources.identity.accounts.profile(account).create_time ?? 0;
    const document = this.#documents.find(account, USER, since);
    return { document, lines: document.id ? this.#documents.lines(document) : SECTIONS.all() };
  }

  #write(document: StoredDocument, lines: readonly DocumentLine[]): Opened {
    const { account } = document;
    const written = this.#documents.write(document, lines);
    for (const change of this.#changes) change(account);
    const portrait = this.#portraitFor(account, lines);
    // One that stays as it is needn't be written anew.
    if (portrait.text === written.portrait.text) this.#documents.keepPortrait(written, portrait);
    return this.#open(account);
  }

  #nameOf(account: number): string {
    const { nickname, email } = this.#sources.identity.accounts.profile(account);
    return nickname || email;
  }

  #emailOf(account: number): string {
    return this.#sources.identity.accounts.profile(account).email;
  }

  #withSettings(account: number, lines: readonly DocumentLine[]): readonly DocumentLine[] {
    const [first, ...others] = lines;
    const origin = { date: 0, source: SETTINGS, source_label: '', message: '' };
    const email = { ...factOf(say('aboutYou.email', { address: this.#emailOf(account) }), origin), key: 'email' };
    return first ? [first, email, ...others] : [];
  }

  #portraitFor(account: number, lines: readonly DocumentLine[]): Portrait {
    const newest = this.#sources.topics.list(account, NEWEST_TOPICS).toSorted((one, other) => other.sources - one.sources);
    return portraitOf(knownIn(lines), newest[0] && nameInSentence(newest[0], this.#sources.topics));
  }

  #answer({ document, lines }: Opened): MemoryDocumentAnswer {
    const { account, portrait } = document;
    const known = knownIn(lines);
    const parts = ['role', 'employer', 'home'].flatMap((only) => known.find((fact) => fact.only === only)?.value ?? []);
    const state = isStale(document) ? 'stale' : portrait.text ? 'ready' : 'none';
    return toAnswer(document, this.#nameOf(account), this.#withSettings(account, lines), this.#documents.proposals(document), {
      name: this.#sources.identity.accounts.profile(account).nickname || null,
      identity: parts
        .filter(({ length }) => length <= LONGEST_PART)
        .map((part) => part.replace(/^the /, ''))
        .join(' · '),
      summary: { state, text: portrait.text || null, highlights: portrait.highlights },
    });
  }
}

/** What was taken back has two of them, between spaces. */
const messagesOf = ({ message }: Pick<Origin, 'message'>): string[] => message.split(' ').filter(Boolean);

/** That of a line, and of what was said to it. */
const messagesWith = (line: DocumentLine, { message }: Origin): string => [...new Set([...messagesOf(line), message])].join(' ');

const phraseOf = ({ tells }: PersonalFact): string => lettersOf(Object.values(tells ?? {}).join());

/** Whether only one of two facts holds, or both say the same. */
const isOfSame = (one: PersonalFact | undefined, other: PersonalFact): boolean =>
  one?.only === other.only && (other.only !== '' || phraseOf(one) === phraseOf(other));

/** What other tools know may be old, and who answers the first questions again corrects themselves. Of all else, the user decides. */
const isReplaced = ({ source }: DocumentLine, by: DocumentLine): boolean =>
  source === 'import' || (source === 'onboarding' && by.source === 'onboarding');

const isStale = ({ rev, portrait_rev }: StoredDocument): boolean => portrait_rev !== rev;

function requireRevision({ rev }: StoredDocument, known: string): void {
  if (String(rev) !== known) throw new ApiFailure(ERROR_STALE_REVISION, 'the document has changed meanwhile', { status: 409 });
}

/** The caret stands at first behind the e-mail address. What was written there is a line of its own, unless it makes another address. */
function apartFrom(email: DocumentLine | undefined, lines: readonly DocumentLine[]): readonly DocumentLine[] {
  if (!email || lines.some(({ source }) => source === SETTINGS)) return lines;
  const at = lines.findIndex(({ id, text }) => id === 0 && text.startsWith(email.text));
  const line = lines[at];
  const added = line?.text.slice(email.text.length) ?? '';
  return line && !/^[a-z\d.-]*$/.test(added) ? lines.toSpliced(at, 1, email, factOf(added.trim(), line)) : lines;
}

/** Each line below a heading: what stands above the first one moves under it. */
function inSections(lines: readonly DocumentLine[]): readonly DocumentLine[] {
  const first = lines.findIndex(({ is_heading }) => is_heading);
  if (first === 0) return lines;
  const heading = lines[first] ?? SECTIONS.of('basics', lines);
  return [heading, ...lines.filter((line) => line !== heading)];
}

/** The section that another tool's heading means. */
function sectionCalled(heading: string, lines: readonly DocumentLine[]): DocumentLine {
  const same = lines.find((line) => line.is_heading && lettersOf(line.text) === lettersOf(heading));
  const known = SECTIONS.called(heading) ?? SUBJECTS.find(([, subject]) => subject.test(heading))?.[0];
  return same ?? SECTIONS.of(known ?? 'notes', lines);
}

/** What the lines tell in the forms that Zelu reads. Of what there is only one, the newest counts. */
function knownIn(lines: readonly DocumentLine[]): PersonalFact[] {
  const known = lines.flatMap(({ text, date }) => {
    const fact = readFact(text);
    return fact && !fact.isUnsure ? [{ fact, date }] : [];
  });
  const newest = new Map(known.toSorted((one, other) => one.date - other.date).map(({ fact }) => [fact.only, fact]));
  return known.map(({ fact }) => fact).filter((fact) => !fact.only || newest.get(fact.only) === fact);
}
