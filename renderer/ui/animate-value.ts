import { type MotionCase, tween } from '../../common/motion.ts';
import { prefersReducedMotion } from './reduced-motion.ts';

/**
 * Animates numbers that the style sheet can't, such as measured heights. Every element has channels
 * by name; each holds the value on the screen, so that a new target starts from there.
 */

interface Channel {
  valueAt(time: number): number;
  frame?: number;
}

const channelsByElement = new WeakMap<Element, Map<string, Channel>>();

function channelsOf(element: Element): Map<string, Channel> {
  const channels = channelsByElement.get(element) ?? new Map<string, Channel>();
  channelsByElement.set(element, channels);
  return channels;
}

type Apply = (value: number) => void;

/** Sets a channel to a value at once. */
export function snapValue(element: Element, channel: string, to: number, apply: Apply): void {
  const channels = channelsOf(element);
  stop(channels.get(channel));
  channels.set(channel, { valueAt: () => to });
  apply(to);
}

/** Moves a channel to a value. A channel that has never had one jumps: give it its first with `snapValue`. */
export function animateValue(element: Element, channel: string, to: number, motion: MotionCase, apply: Apply): void {
  const channels = channelsOf(element);
  const last = channels.get(channel);
  if (prefersReducedMotion()) {
    stop(last);
    channels.delete(channel);
    apply(to);
    return;
  }
  const start = performance.now();
  const from = last?.valueAt(start) ?? to;
  if (from === to) {
    snapValue(element, channel, to, apply);
    return;
  }
  stop(last);
  const { durationMs, ease } = tween(motion);
  const next: Channel = {
    valueAt: (time) => (time >= start + durationMs ? to : from + (to - from) * ease((time - start) / durationMs)),
  };
  const step = (time: number) => {
    next.frame = time < start + durationMs ? requestAnimationFrame(step) : undefined;
    apply(next.valueAt(time));
  };
  next.frame = requestAnimationFrame(step);
  channels.set(channel, next);
}

function stop(channel: Channel | undefined): void {
  if (channel?.frame !== undefined) cancelAnimationFrame(channel.frame);
}
