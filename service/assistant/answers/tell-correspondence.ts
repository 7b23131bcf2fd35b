/*
 * Answers whether anybody wrote to the user by quoting the newest messages from the connected
 * apps. ASKED recognizes the question and keeps what follows the verb, and any word there beyond a
 * general one makes carryOut return false. The period is cut out before that check, or "yesterday"
 * would count as such a word.
 */
import { wordsOf } from '../../language/language.ts';
import { passageOf, sentencesOfFile } from '../../language/passage.ts';
import { readPast } from '../../language/past.ts';
import { isOneOf } from '../../language/phrases.ts';
import { listed } from '../../language/wording.ts';
import { quoteWithSource } from '../../language/write-markdown.ts';
import type { Order } from '../abilities.ts';
import { missingApp, nameOfApp, offerApp, sourceOf, WRITES } from '../searches/search-correspondence.ts';
import { withStep } from '../show-step.ts';
import { ASKING } from './asking-words.ts';

/**
 * Counts the user's own messages too. They are dropped afterwards, so fewer quotes may come out.
 */
const MOST = 20;

const ASKED = new RegExp(`^(?:(?:did|has|have) (?:any|some)(?:one|body)|who)(?: else| has| just)* ${WRITES}(?<rest>.*)$`, 'i');
/** Whoever asks for more than this asks for certain messages, which a search finds. */
const isGeneral = isOneOf(ASKING, 'mail email e-mail message back');

/** "Did anybody write to me yesterday?" asks for what has come, whatever it says. What was said in meetings is no answer. */
export const tellCorrespondence: Order = {
  takes: ({ sentence }) => ASKED.test(sentence),
  carryOut: async (request, sources, reply) => {
    const { account, wanted, now, timeZone } = request;
    const { correspondence } = sources;
    const period = readPast(wanted.sentence, now, timeZone);
    const { rest = '' } = ASKED.exec((period?.rest ?? wanted.sentence).trim())?.groups ?? {};
    if (wordsOf(rest).some((word) => !isGeneral(word))) return false;
    // If the sentence needs an app that is missing, the offer to connect it is the whole answer,
    // and no search is made.
    const missing = missingApp(wanted.sentence, account, sources);
    if (missing) {
      await reply.write(await offerApp(missing, request, reply));
      return true;
    }
    const step = { name: 'search_correspondence', title: 'Looking at your messages' };
    const all = await withStep(reply, step, () => correspondence.newest(account, MOST, period?.from, period?.to));
    const quotes = all
      .filter(({ isOwn }) => !isOwn)
      .map((found) => {
        // A message without text is quoted by its place. No words are given to look for, as the
        // question isn't about any matter.
        const text = passageOf(sentencesOfFile(found.text || found.place), []);
        return quoteWithSource({ text, source: sourceOf(found, now, timeZone) });
      });
    // Without any source the list is empty, and the general wording takes its place in the
    // sentence.
    const apps = listed(correspondence.sources(account).map(nameOfApp)) || 'your connected apps';
    const lead =
      quotes.length > 0 ? 'This was written to you:' : `I found nothing in ${apps} that was written to you${period ? ' then' : ''}.`;
    await reply.write([lead, ...quotes].join('\n\n'));
    return true;
  },
};
