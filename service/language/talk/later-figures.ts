import { setImmediate as nextTurn } from 'node:timers/promises';
import { WEEKDAY } from '../date-words.ts';
import { canReplace, isSameFigure, replaceFigure, type SaidFigure, saidFigures } from './said-figures.ts';
import { TAKES_BACK } from './taken-back.ts';
import { withDatesInFigures } from './written-dates.ts';

/** People correct each other's days, times, sums and numbers: "The ferry leaves at six." "No wait, at five." From then on, the later one holds. */

const SOUND = /(?:^|,? )(?:[Uu][hm]+|[Ee]rm|[Hh]mm?)(?:,|(?= ))/gu;

const FIGURE = '(?:(?:at|on|by|in|from) )?(?<figure>[^,.?]{1,30})';
const IT_IS = "(?:it|that|there|they|we)(?:['’](?:s|re)| is| are)";
/** "Thursday, then.", "No, 36.", "It's 16 now." */
const SETTLES = [
  `^(?:(?:ok(?:ay)?|no|so|oh),? )*${FIGURE},? (?:then|instead|it is)[.?]$`,
  `^no,? (?:${IT_IS} )?${FIGURE}[.]$`,
  `^(?:(?:no|oh|well),? )*${IT_IS} ${FIGURE} now[.]$`,
].map((pattern) => new RegExp(pattern, 'iu'));
/** "It's 75, not 80", "he can't do Tuesday", "it's closed on the 3rd": it is named once more, to say that it doesn't hold. */
const DENIES =
  /(?:\bnot|n['’]t(?: \p{L}+)?|\bno longer|\binstead of|\brather than|\b(?:closed|full|booked|taken|gone|(?:['’]s|is|are) out)(?= on))(?: (?:on|at|by|in|for|the|an?|from|until))* $/iu;
/** "The 640 was before the insurance", "the 12th is out" */
const IS_OVER =
  /^(?: (?:was|were) (?:before|without|the old|last (?:time|year|month))|(?: is| are|['’]s) (?:out|off|gone|full|no good))\b/iu;
/** What is told of earlier times stays as it was, and so does what people say of their own days. */
const HISTORY =
  /\b(?:said|told|was|were|did|had|got(?! (?:[$€£\d]|(?:un)?til))|used to|last (?:year|time|week|month))\b|(?<!(?:['’]ll|will|can|could) )\b(?:has|have)\b(?! to\b)|['’](?:ve(?! got (?:[$€£\d]|(?:un)?til))|s when)\b|\bi(?:['’]m| am| work) /iu;
/** Where another part of the sentence begins. */
const PART = /,? (?:and|but|so) |, /gu;

/** "They’ve put it up", "it went down in April", "it’s been 50 since January", "that’s 30 now", "it’s 30, sorry" */
const NEW_PRICE =
  /\b(?:(?:went|gone|going) (?:up|down)|(?:put|puts|putting) (?:it|them|that|the \p{L}+|their \p{L}+) (?:up|down)|(?:it|that|they)(?:['’]s|['’]ve| has| have) been .+ since)\b|(?<=\d\D{0,15}) now(?=[.,])|(?<=\d), sorry\b/iu;

/** "The 16th. That’s the race": why it can't be that day, and so it stays as it was said. */
const IS_TAKEN = /^(?:oh,? )?that['’]s (?:the|my|our|his|her|their|when|where) /iu;

/** "Sunday, then?" */
const DAY_ALONE = new RegExp(`^${WEEKDAY}(?:,? (?:then|instead))?[.?]$`, 'iu');

/** So far ahead people come to what holds instead, and so far back lies what they correct. */
const AHEAD = 2;
const BACK = 12;
/** Another date takes longer to find. */
const AHEAD_TO_DATE = 12;
/** Before people have found another date, they talk about all that is on then. */
const BACK_TO_DATE = 25;
/** So far back "the 9th" is still the one of the month of which they speak. */
const BACK_TO_MONTH = 75;
/** What is named again can have been said long ago. */
const FAR_BACK = 300;
/** With so many figures since then, another price is meant. */
const MOST_SUMS = 12;
/** "No, it's on Friday": with more words before it, a figure is about something else. */
const MOST_BEFORE = 3;
/** "He said Friday", "See you on Friday" */
const OF_OTHERS = /^(?:said|see)$/iu;

/** "3 May" and "the 3rd" are the same day wherever they are named, which "Friday" isn't. */
const isWholeDate = ({ kind, text }: SaidFigure) => kind === 'day' && /\d|(?:first|second|third|th) of /i.test(text);

const isAlone = ({ text, figures: [first] }: Text) => first !== undefined && /^[,.?!]*$/u.test(text.replace(first.text, ''));

const isWeekday = ({ text }: SaidFigure) => new RegExp(`^${WEEKDAY}$`, 'iu').test(text);
const WEEKDAY_AND_DATE = new RegExp(`^(${WEEKDAY}) (the .*)$`, 'iu');

interface Text {
  readonly text: string;
  readonly figures: readonly SaidFigure[];
}

const read = (text: string): Text => ({ text, figures: saidFigures(text) });

/** "There's some, uh, some wood" */
const withoutSounds = (sentence: string): string =>
  sentence.search(SOUND) >= 0
    ? sentence
        .replace(SOUND, ' ')
        .replace(/\s+/g, ' ')
        .replace(/(?<!\p{L})(\p{L}+) \1(?!\p{L})/giu, '$1')
        .trim()
        .replace(/^\p{Ll}/u, (letter) => letter.toUpperCase())
    : sentence;

/** The first figure of the text from that place on, where it comes at once. */
function nextIn({ text, figures }: Text, from = 0): SaidFigure | undefined {
  const next = figures.find(({ at }) => at >= from);
  const before = text.slice(from, next?.at).match(/[\p{L}'’]+/gu) ?? [];
  return before.length <= MOST_BEFORE && !before.some((word) => OF_OTHERS.test(word)) ? next : undefined;
}

/** "On Saturday at eight" corrects both. */
const besides = (later: SaidFigure, { text, figures }: Text): SaidFigure[] =>
  figures.filter(({ at, kind }) => kind !== later.kind && /^,? (?:at|on|by) $/iu.test(text.slice(later.at + later.text.length, at)));

/** "Nobody's here on a Saturday" means none of them. */
const isAnyDay = ({ kind, at }: SaidFigure, text: string) => kind === 'day' && /\ban? $/iu.test(text.slice(0, at));

const isDenied = ({ at, text: figure }: SaidFigure, text: string) =>
  DENIES.test(text.slice(0, at)) || IS_OVER.test(text.slice(at + figure.length));

/** Whether its part of the text tells of such a thing. */
function isHistory({ at }: SaidFigure, text: string): boolean {
  const begin = [...text.matchAll(PART)].findLast(({ index }) => index < at)?.index ?? 0;
  const end = text.slice(at).search(PART);
  return HISTORY.test(text.slice(begin, end < 0 ? undefined : at + end));
}

/** Within one sentence, all between the wrong figure and the right one goes: "60, no, sorry, 70 millimetres". */
function withinOne(sentence: string): Text {
  const said = read(withoutSounds(sentence));
  const taken = TAKES_BACK.exec(said.text);
  const later = taken && nextIn(said, taken.index + taken[0].length);
  const wrong = taken && said.figures.findLast(({ at }) => at < taken.index);
  if (!later || !wrong || !canReplace(later, { ...wrong, thing: wrong.thing || later.thing })) return said;
  return read(replaceFigure(said.text, wrong, later, later.at + later.text.length));
}

/** So many sentences are read before somebody else gets a turn. */
const BATCH = 25;

class Corrections {
  readonly #texts: Text[] = [];
  /** What was put in place of others, and where: it may be corrected again. */
  readonly #changed: { readonly value: string; readonly places: readonly number[] }[] = [];

  async make(sentences: readonly string[]): Promise<string[]> {
    for (const [place, sentence] of sentences.entries()) {
      if (place % BATCH === BATCH - 1) await nextTurn();
      this.#texts.push(withinOne(withDatesInFigures(sentence)));
    }
    for (const [place, said] of this.#texts.entries()) {
      if (place % BATCH === BATCH - 1) await nextTurn();
      const denied = said.figures.find((figure) => isDenied(figure, said.text));
      if (denied) this.#deny(denied, said, place);
      else if (!this.#reprice(said, place)) this.#correct(said, place);
    }
    return this.#texts.map(({ text }) => text);
  }

  /** "He can't do Tuesday." "He says Thursday." */
  #deny(denied: SaidFigure, { figures }: Text, place: number): void {
    const ahead = isWholeDate(denied) ? this.#ahead(place, AHEAD_TO_DATE).filter(isWholeDate) : this.#ahead(place);
    const others = [...figures.filter((figure) => figure !== denied), ...ahead];
    const later = others.find((figure) => canReplace(figure, denied));
    if (later) this.#change(place - FAR_BACK, place, denied, later);
  }

  /** "It’s gone up. It’s £45 a team": the price that was named before holds no more, however long ago that was. */
  #reprice({ text, figures }: Text, place: number): boolean {
    const later = figures.findLast((figure) => figure.kind === 'sum' && !isHistory(figure, text));
    const beside = [this.#texts[place - 1], this.#texts[place + 1]].filter((near) => near?.figures.length === 0);
    if (!later || ![text, ...beside.map((near) => near?.text ?? '')].some((near) => NEW_PRICE.test(near))) return false;
    const before = this.#texts.slice(Math.max(0, place - FAR_BACK), place).flatMap((said) => said.figures);
    const wrong =
      before.findLast((figure) => later.each !== '' && figure.each === later.each && canReplace(later, figure)) ??
      before.slice(-MOST_SUMS).findLast((figure) => figure.kind === 'sum' && canReplace(later, figure));
    if (wrong) this.#change(place - FAR_BACK, place, wrong, later);
    return wrong !== undefined;
  }

  #correct(said: Text, place: number): void {
    const taken = TAKES_BACK.exec(said.text);
    const end = taken ? taken.index + taken[0].length : 0;
    const isLast = taken && !said.figures.some(({ at }) => at >= end);
    // "Can I, sorry, I've been calculating" only interrupts.
    if (isLast && taken.index > 0 && said.figures.length === 0) return;
    // "I mean, she won't jump for joy" only goes on.
    if (isLast && /i mean/iu.test(taken[0]) && /\p{L}/u.test(said.text.slice(end))) return;
    const later = taken ? (isLast ? this.#ahead(place)[0] : nextIn(said, end)) : this.#settledBy(said, place);
    for (const each of later ? [this.#wholeDay(later, said, place), ...besides(later, said)] : []) {
      const wrong = this.#lastBefore(place, each);
      if (wrong && canReplace(each, wrong))
        this.#change(place - (isWholeDate(wrong) && isWholeDate(each) ? FAR_BACK : BACK), place, wrong, each);
    }
  }

  /** "Sunday, then? The 17th?" */
  #wholeDay(later: SaidFigure, { text }: Text, place: number): SaidFigure {
    const next = this.#texts[place + 1];
    const [date] = next && isAlone(next) ? next.figures : [];
    if (!date || !DAY_ALONE.test(text.slice(later.at)) || !/^(?:the )?\d+\p{L}+$/iu.test(date.text)) return later;
    return { ...later, text: `${later.text} the ${date.text.replace(/^the /iu, '')}`, value: `${later.value} the ${date.value}` };
  }

  #ahead(place: number, reach = AHEAD): SaidFigure[] {
    return this.#texts.slice(place + 1, place + 1 + reach).flatMap((next) => nextIn(next) ?? []);
  }

  /** "Thursday, then.", or "What time, six?" "Seven." */
  #settledBy({ text, figures }: Text, place: number): SaidFigure | undefined {
    const [first, ...others] = figures;
    if (!first || others.length > 0) return undefined;
    if (SETTLES.some((pattern) => pattern.exec(text)?.groups?.figure?.toLowerCase() === first.text.toLowerCase())) return first;
    const before = this.#texts[place - 1];
    const isAnswer = first.at === 0 && /^(?:[.,]|['’]s (?:better|fine|good)\b)/u.test(text.slice(first.text.length));
    const asked = before?.text.endsWith('?') && before.figures.length === 1 ? before.figures[0] : undefined;
    // "This Thursday?" "The 9th, yeah." is one day.
    return isAnswer && asked && isWholeDate(asked) === isWholeDate(first) ? first : undefined;
  }

  /** What could be meant, whether it is wrong or not. */
  #lastBefore(place: number, later: SaidFigure): SaidFigure | undefined {
    const before = this.#texts
      .slice(Math.max(0, place - (isWholeDate(later) ? BACK_TO_DATE : BACK)), place)
      .flatMap(({ text, figures }) => figures.map((figure) => ({ figure, text })));
    const isAlike = (figure: SaidFigure) =>
      isWholeDate(later) ? isWholeDate(figure) && canReplace(later, figure) : later.thing !== '' && figure.thing === later.thing;
    // "Sunday's better for us" doesn't change the plan yet.
    const isMeant = (figure: SaidFigure) => (later.kind !== 'day' && isSameFigure(later, figure)) || canReplace(later, figure);
    const found =
      before.findLast(({ figure }) => isAlike(figure)) ??
      before.findLast(({ figure, text }) => isMeant(figure) && !isHistory(figure, text));
    return found?.figure;
  }

  #change(from: number, to: number, wrong: SaidFigure, later: SaidFigure): void {
    const earlier = this.#changed.filter(({ value }) => `${wrong.value} `.startsWith(`${value} `)).flatMap(({ places }) => places);
    const near = Array.from({ length: to - Math.max(0, from) }, (_, at) => to - 1 - at);
    const isSameMonth = (place: number) => to - place <= BACK_TO_MONTH || earlier.includes(place);
    const places = [...new Set([...near, ...earlier])].filter((place) => this.#changeIn(place, wrong, later, isSameMonth(place)));
    this.#changed.push({ value: later.value, places });
    // "We meet on Friday. The 3rd." is one day.
    const last = places[0] ?? 0;
    const [named, before] = [this.#texts[last], this.#texts[last - 1]?.figures.findLast(({ kind }) => kind === 'day')];
    if (later.kind === 'day' && named && isAlone(named) && before && canReplace(later, before)) this.#changeIn(last - 1, before, later);
  }

  #changeIn(place: number, wrong: SaidFigure, later: SaidFigure, isSameMonth = false): boolean {
    const { text = '', figures = [] } = this.#texts[place] ?? {};
    // "Wednesday or Thursday?" names both.
    if (figures.some((each) => isSameFigure(later, each))) return false;
    const isShort = (each: SaidFigure) => isSameMonth && isWholeDate(wrong) && isWholeDate(each) && isSameFigure(each, wrong);
    const isSame = (each: SaidFigure) => isSameFigure(wrong, each) || isShort(each);
    const isMeant = (each: SaidFigure) => isSame(each) && wrong.thing === each.thing && canReplace(later, each);
    const figure = figures.find((each) => isMeant(each) && !isHistory(each, text) && !isDenied(each, text) && !isAnyDay(each, text));
    if (!figure) return false;
    const [before, next] = [this.#texts[place - 1], this.#texts[place + 1]];
    const isKept = IS_TAKEN.test(next?.text ?? '') || before?.figures.some(({ value }) => value === later.value);
    if (isKept && isAlone({ text, figures })) return false;
    // "The 4th, the Thursday" names one day in two parts.
    const [, weekday, date] = WEEKDAY_AND_DATE.exec(later.text) ?? [];
    const beside = weekday ? figures.find((each) => each.at > figure.at && isWeekday(each)) : undefined;
    this.#texts[place] = read(
      beside && weekday && date
        ? replaceFigure(replaceFigure(text, beside, { ...later, text: weekday }), figure, { ...later, text: date })
        : replaceFigure(text, figure, later),
    );
    return true;
  }
}

/** The sentences of a talk, with the figures that held in the end. */
export const withLaterFigures = (sentences: readonly string[]): Promise<string[]> => new Corrections().make(sentences);
