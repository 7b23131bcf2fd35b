import { Follower, type Models } from './follower.ts';
import { Model } from './model.ts';
import type { Answer, Order } from './recogniser-process.ts';
import { Terms } from './terms.ts';
import { Turns } from './turns.ts';
import { VoiceModel } from './voice.ts';

/** The recogniser's own process: it follows all sounds, and ends with its parent. */

const [model = '', voice = ''] = process.argv.slice(2);
const SIGN_OF_LIFE_MS = 1000;

process.on('disconnect', () => process.exit());
// The parent may have ended before this process listened for its end.
if (!process.connected) process.exit();

const followers = new Map<number, Follower>();
const turns = new Turns();
/** The sound that is being worked on. */
let current: number | undefined;

// An answer that nobody takes any more is no failure: the end of the parent is heard next.
const answer = (message: Answer) => void process.send?.(message, () => {});
const tellCurrent = () => answer({ current });

function open({ sound, urgency }: Order, models: Models): Follower {
  const turn = <T>(step: () => Promise<T>) =>
    turns.run(urgency, () => {
      if (current !== sound) {
        current = sound;
        tellCurrent();
      }
      return step();
    });
  return new Follower(models, turn, { hasDrafts: urgency === 'now' });
}

async function carryOut(order: Order, models: Models): Promise<void> {
  const { sound, terms, pcm, isEnd } = order;
  const follower = followers.get(sound) ?? open(order, models);
  followers.set(sound, follower);
  if (terms) follower.terms = terms.length > 0 ? new Terms(terms) : undefined;
  const heard = await follower.hear(pcm, isEnd);
  if (!isEnd) return answer({ sound, heard });
  const last = await follower.finish();
  answer({ sound, heard: { ...last, utterances: [...heard.utterances, ...last.utterances] } });
}

const loading = Promise.all([Model.load(model), VoiceModel.load(voice)]).then(([model, voiceModel]) => ({ model, voiceModel }));
process.on('message', async (order: Order | { readonly closed: number }) => {
  const models = await loading;
  if ('closed' in order) followers.delete(order.closed);
  else await carryOut(order, models);
});
await loading;
tellCurrent();
setInterval(tellCurrent, SIGN_OF_LIFE_MS);
