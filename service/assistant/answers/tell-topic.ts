import type { Reply } from '../../chat/reply.ts';
import { isOneOf } from '../../language/phrases.ts';
import { quote, quoteWithSource } from '../../language/write-markdown.ts';
import { isFormOfMostSpoken, rareWordsOf } from '../../listening/everyday-words.ts';
import type { Moment, Topic } from '../../memory/topics.ts';
import { inquiryOf } from '../searches/inquiry.ts';
import { type Finding, type Request, SEARCHES, type Sources } from '../searches/searches.ts';
import { withStep } from '../show-step.ts';
import type { Wanted } from '../wanted.ts';
import { quoteAnswer, readAsked } from './answer-within.ts';
import { ASKING } from './asking-words.ts';
import { withoutRepeated } from './judge-findings.ts';
import { asksForOpen } from './tell-open.ts';

/** Answers questions about a topic: where a message refers to it, or names it. */

/** What can be asked for without naming anything else. */
const ASKS: ReadonlySet<Wanted['want']> = new Set<Wanted['want']>(['find', 'list', 'open', 'sum up', 'chat']);
/** "What's the latest news of the Lisbon topic?" is about Lisbon alone. */
const isGeneral = isOneOf(ASKING, 'topic status progress detail info information');

const MOST_QUOTES = 3;
const MOST_SOURCES = 1000;

const showCard = ({ id }: Topic, { question }: Request, reply: Reply): Promise<void> =>
  reply.add({ cardId: `topic-${question.message.id}`, type: 'TopicCard', dataSource: { topic_id: String(id) } });

/** What a search names its findings by. A recap belongs to its session. */
const recordOf = ({ kind, ref }: Moment): string => `${kind === 'note' ? 'message' : kind}/${ref}`;
const holderOf = ({ record }: Finding): string => record.replace(/^recap\/(\d+)\/.*$/, 'session/$1');

async function findIn(topic: Topic, words: readonly string[], request: Request, sources: Sources, reply: Reply): Promise<Finding[]> {
  const own = new Set(sources.topics.moments(topic, 'told', MOST_SOURCES).map(recordOf));
  const inquiry = inquiryOf(request, [...words, ...sources.topics.wordsOf(topic)]);
  const step = { name: 'search_topic', title: `Looking at what there is about “${topic.title}”` };
  return withStep(reply, step, () =>
    SEARCHES.flatMap(({ find }) => find(inquiry, sources)).filter((finding) => finding.text !== '' && own.has(holderOf(finding))),
  );
}

/** Answers from the sources of the topic that a message refers to. Answers false where these don't say it. */
export async function tellTopic(request: Request, sources: Sources, reply: Reply): Promise<boolean> {
  const { account, question, text, wanted } = request;
  const [id = ''] = question.message.refer?.topicIds ?? [];
  const topic = id ? sources.topics.find(account, id) : undefined;
  if (!topic || !ASKS.has(wanted.want)) return false;
  const asked = await readAsked(text, sources);
  const found = await findIn(topic, asked.isTelling ? asked.words : [], request, sources, reply);
  const answer = asked.isTelling ? quoteAnswer(found, asked) : [...leadOf(topic, text, sources), ...quoteNewest(found)].join('\n\n');
  if (!answer) return false;
  await showCard(topic, request, reply);
  await reply.write(answer);
  return true;
}

const quoteNewest = (found: readonly Finding[]): string[] =>
  withoutRepeated(found.toSorted((one, other) => other.createdAt - one.createdAt))
    .slice(0, MOST_QUOTES)
    .map(quoteWithSource);

function leadOf(topic: Topic, text: string, { topics }: Sources): string[] {
  if (!asksForOpen(text)) return ['This is the newest:'];
  const open = topics.openQuestions(topic);
  if (open.length === 0) return ['I know of no question that stayed open. This is the newest:'];
  return ['Nobody has answered this so far:', open.map((question) => `- ${quote(question)}`).join('\n'), 'This is the newest:'];
}

/** Shows the card of a topic that is all that a question is about. */
export async function showTopic(request: Request, { topics }: Sources, reply: Reply): Promise<void> {
  const words = rareWordsOf(request.text).filter((word) => !isFormOfMostSpoken(word) && !isGeneral(word));
  const topic = words.length > 0 ? topics.named(request.account, words) : undefined;
  if (topic) await showCard(topic, request, reply);
}
