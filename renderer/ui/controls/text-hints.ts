import type { Disposer } from '../../../common/concurrency/disposers.ts';
import './tooltip.css';

/**
 * Shows what elements say in `data-tooltip`: what a small control does, or all of a text that has no room. They share one hint,
 * so that the innermost of them speaks, and none lies in a place that cuts it off. Who works by keys gets it with the focus.
 */

const SPEAKING = '[data-tooltip]';
/** These have a hint of their own. */
const ANY = `${SPEAKING}, .zelu-tooltip`;

const DELAY_MS = 400;
/** Who goes on to a neighbour meanwhile is reading hints, and waits no more. */
const READING_MS = 300;

/** Lines may reach a little beyond the box of a text that is whole. */
const LINE_SLACK_PX = 8;

export function showTextHints(): Disposer {
  const hint = document.createElement('span');
  hint.className = 'zelu-tooltip-content';
  hint.popover = 'manual';
  hint.ariaHidden = 'true';
  let chosen: HTMLElement | undefined;
  let timer: ReturnType<typeof setTimeout> | undefined;
  let hiddenAt = Number.NEGATIVE_INFINITY;

  const hide = () => {
    clearTimeout(timer);
    timer = undefined;
    if (hint.isConnected) hiddenAt = performance.now();
    hint.remove();
  };
  const show = (source: HTMLElement) => {
    const text = source.isConnected && hintOf(source);
    if (!text) return;
    hint.textContent = text;
    document.body.append(hint);
    hint.showPopover({ source });
  };
  const choose = (next: HTMLElement | undefined) => {
    if (next === chosen) return;
    hide();
    chosen = next;
    if (next) timer = setTimeout(show, performance.now() - hiddenAt < READING_MS ? 0 : DELAY_MS, next);
  };
  const waitForRest = () => {
    if (timer === undefined || !chosen) return;
    hide();
    timer = setTimeout(show, DELAY_MS, chosen);
  };

  const stop = new AbortController();
  const listen = <T extends keyof DocumentEventMap>(type: T, listener: (event: DocumentEventMap[T]) => void) =>
    document.addEventListener(type, listener, { capture: true, passive: true, signal: stop.signal });
  // A page that moves under a resting pointer takes no hint from who works by keys.
  listen('pointermove', ({ target, pointerType, buttons }) => {
    const next = pointerType === 'touch' ? undefined : speakingAround(target);
    // Who drags over something doesn't ask about it.
    choose(buttons === 0 || next === chosen ? next : undefined);
  });
  listen('pointerover', () => chosen?.isConnected === false && choose(undefined));
  listen('pointerout', ({ relatedTarget }) => relatedTarget === null && choose(undefined));
  listen('focusin', ({ target }) => {
    if (target instanceof Element && target.matches(':focus-visible')) choose(speakingAround(target) ?? speakingWithin(target));
  });
  listen('focusout', () => choose(undefined));
  listen('scroll', waitForRest);
  // What was pressed needs no hint until the next visit: it would cover what has come of it.
  for (const type of ['pointerdown', 'keydown'] as const) listen(type, hide);
  return () => {
    stop.abort();
    hide();
  };
}

function speakingAround(target: EventTarget | null): HTMLElement | undefined {
  const found = target instanceof Element ? target.closest<HTMLElement>(ANY) : null;
  return found?.matches(SPEAKING) ? found : undefined;
}

const speakingWithin = (target: Element) => (target.matches(ANY) ? undefined : (target.querySelector<HTMLElement>(SPEAKING) ?? undefined));

/** A text that can be read as it stands isn't said again. */
function hintOf(source: HTMLElement): string | undefined {
  const text = source.dataset.tooltip?.trim();
  const isRead = text && source.textContent.includes(text) && ![source, ...source.querySelectorAll('*')].some(isCut);
  return isRead ? undefined : text;
}

const isCut = ({ scrollWidth, clientWidth, scrollHeight, clientHeight }: Element) =>
  clientWidth > 0 && (scrollWidth > clientWidth || scrollHeight > clientHeight + LINE_SLACK_PX);
