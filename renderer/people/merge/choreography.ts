import { peopleMergeMotion } from '../../ui/choreographies.ts';
import { prefersReducedMotion } from '../../ui/reduced-motion.ts';
import { PEOPLE_MERGE_LAYOUTS, type PeopleMergeLayout, type RestPose } from './layouts.ts';

/** How the two cards of a question move: together, apart, and into place. */

const { easing, same, different, next } = peopleMergeMotion;

export const after = (ms: number): Promise<void> => new Promise((resolve) => setTimeout(resolve, ms));

interface Step {
  /** When it begins, in ms. */
  readonly at?: number;
  readonly duration: number;
  readonly curve?: string;
  /** Usually, the element keeps what it has until a later step begins. */
  readonly fill?: FillMode;
}

class Choreography {
  readonly #animations: Animation[] = [];

  /** Keyframes with a single frame begin with how the element looks by then. */
  add(
    element: Element | null | undefined,
    frames: Keyframe | Keyframe[],
    { at = 0, duration, curve = easing.out, fill = at > 0 ? 'forwards' : 'both' }: Step,
  ): this {
    const timing: KeyframeAnimationOptions = { delay: at, duration, easing: curve, fill };
    if (element) this.#animations.push(element.animate(Array.isArray(frames) ? frames : [frames], timing));
    return this;
  }

  /** Settles when all have ended: one that is cancelled rejects. */
  async finished(): Promise<void> {
    await Promise.allSettled(this.#animations.map(({ finished }) => finished));
  }

  cancel(): void {
    for (const animation of this.#animations) animation.cancel();
  }
}

const partsOf = (pair: Element) => {
  const find = (part: string) => [...pair.querySelectorAll<HTMLElement>(`[data-merge-part=${part}]`)];
  const [left, right] = find('card');
  const [tick] = find('tick');
  const [sheen] = find('sheen');
  return { left, right, face: find('face')[0], tick, sheen };
};

const posesOf = (pair: HTMLElement) => PEOPLE_MERGE_LAYOUTS[pair.dataset.layout as PeopleMergeLayout] ?? PEOPLE_MERGE_LAYOUTS.fan;

/** How far each card goes to meet the other. It goes by the layout, since the cards themselves are turned. */
export function meetingPoint([left, right]: readonly (HTMLElement | undefined)[]): number {
  const centre = ({ offsetLeft, offsetWidth }: HTMLElement) => offsetLeft + offsetWidth / 2;
  return left && right ? (centre(right) - centre(left)) / 2 : 0;
}

function playSame(pair: HTMLElement): void {
  const { left, right, face, tick, sheen } = partsOf(pair);
  const way = meetingPoint([left, right]);
  const together = (x: number) => ({ translate: `${x}px 0px`, rotate: '0deg', scale: '1' });
  const { pull, squeeze, settle, settleScale, faceAt, faceScale } = same;
  new Choreography()
    .add(left, together(way), { duration: pull, curve: easing.spring })
    .add(right, together(-way), { duration: pull, curve: easing.spring })
    .add(right, [{ opacity: 1 }, { opacity: 0 }], { at: same.underAt, duration: same.under })
    .add(
      left,
      [
        { scale: '1', easing: easing.out },
        { scale: String(settleScale), offset: squeeze / (squeeze + settle), easing: easing.settle },
        { scale: '1' },
      ],
      { at: pull, duration: squeeze + settle, curve: 'linear' },
    )
    .add(face, [{ scale: '1' }, { scale: String(faceScale), offset: 0.4 }, { scale: '1' }], { at: faceAt, duration: same.face })
    .add(
      tick,
      [
        { opacity: 1, scale: '0.01' },
        { opacity: 1, scale: '1' },
      ],
      { at: same.checkInAt, duration: same.checkIn, curve: easing.snap },
    )
    .add(sheen, [{ translate: '-114% 0' }, { translate: '181% 0' }], { at: same.sheenAt, duration: same.sheen, curve: easing.sweep });
}

function playDifferent(pair: HTMLElement): void {
  const { left, right } = partsOf(pair);
  const poses = posesOf(pair);
  const { deal: duration, dealStagger, dealPx, dealDropPx, dealTurnDeg } = different;
  const dealt = ({ x, y, turn }: RestPose, side: number) => ({
    translate: `${x + side * dealPx}px ${y + dealDropPx}px`,
    rotate: `${turn + side * dealTurnDeg}deg`,
    opacity: 0,
  });
  new Choreography()
    .add(left, dealt(poses.left, -1), { duration, curve: easing.exit })
    .add(right, dealt(poses.right, 1), { at: dealStagger, duration, curve: easing.exit });
}

/** Settles when the next pair may come. */
export async function playAnswer(pair: HTMLElement | null, isSame: boolean): Promise<void> {
  if (!pair || prefersReducedMotion()) return;
  if (isSame) playSame(pair);
  else playDifferent(pair);
  await after(isSame ? same.handOff : different.handOff);
}

/** Has the cards lie as before, for a pair that is asked again. */
export function takeBack(pair: HTMLElement | null): void {
  for (const animation of pair?.getAnimations({ subtree: true }) ?? []) if (!(animation instanceof CSSTransition)) animation.cancel();
}

export async function playPairExit(pair: HTMLElement | null, isMerged: boolean): Promise<void> {
  if (!pair || prefersReducedMotion()) return;
  if (!isMerged) return void (await Promise.allSettled(pair.getAnimations({ subtree: true }).map(({ finished }) => finished)));
  const gone = { translate: '0 -10px', opacity: 0, filter: `blur(${next.exitBlurPx}px)` };
  const there = { translate: '0 0', opacity: 1, filter: 'blur(0px)' };
  await new Choreography().add(pair, [there, gone], { duration: next.exit, curve: easing.exit }).finished();
}

/** Settles when the pair takes an answer, while it still rises. */
export async function playPairEnter(pair: HTMLElement | null, isAfterMerge: boolean): Promise<void> {
  if (!pair || prefersReducedMotion()) return after(next.reducedLock);
  const { left, right } = partsOf(pair);
  const poses = posesOf(pair);
  const enter = ({ x, y, turn, scale }: RestPose): Keyframe[] => [
    {
      ...{ translate: `${x}px ${y + next.enterPx}px`, rotate: `${turn}deg`, scale: String(scale * next.enterScale) },
      ...{ opacity: 0, filter: `blur(${next.enterBlurPx}px)` },
    },
    { translate: `${x}px ${y}px`, rotate: `${turn}deg`, scale: String(scale), opacity: 1, filter: 'blur(0px)' },
  ];
  const at = isAfterMerge ? next.enterAfterMerge : 0;
  const rise = new Choreography();
  for (const [card, pose, delay] of [[left, poses.left, at] as const, [right, poses.right, at + next.enterStagger] as const]) {
    // Nobody sees a card before it rises.
    rise.add(card, enter(pose), { at: delay, duration: next.enter, curve: easing.spring, fill: 'both' });
  }
  // What an answer has begun meanwhile goes on.
  void rise.finished().then(() => rise.cancel());
  await after(next.answerableAfter);
}

/** Below it, nobody sees a change. */
const LEAST_CHANGE = 0.5;

export function playResize(element: HTMLElement | null, from: number, to: number): void {
  if (!element || Math.abs(from - to) < LEAST_CHANGE || prefersReducedMotion()) return;
  element.animate([{ height: `${from}px` }, { height: `${to}px` }], { duration: next.resize, easing: easing.spring });
}
