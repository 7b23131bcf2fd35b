import { type UIEvent, useLayoutEffect, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { isByKey, moveFocus } from '../../ui/move-focus.ts';
import type { WorkspaceLocation } from '../../workspace/navigation/urls.ts';

/** What the title bar has to know of the page's scrolling. */
interface ContentScroll {
  readonly scrolled: boolean;
  /** The heading of a list, once it has scrolled out of sight. */
  readonly directoryTitle: string;
}

const AT_TOP: ContentScroll = { scrolled: false, directoryTitle: '' };
const DIRECTORY_HEADING = ':is([data-memory-directory], [data-routine-directory], [data-insight-directory]) h1';

/** Whether the route is a list whose heading moves up into the bar. */
export function showsDirectoryTitle({ routeId, detailTarget }: WorkspaceLocation): boolean {
  if (routeId === 'insight-list' || routeId === 'recap-list') return true;
  return detailTarget === null && (routeId === 'memory' || routeId.startsWith('memory.') || routeId === 'sidekick');
}

/**
 * Follows the page that shows. A new page begins as if at its top, whatever the last one looked like.
 * A page whose scrolling changes nothing above it isn't followed: to ask where it stands costs a layout of all it shows.
 */
export function useContentScroll(currentKey: number, isFollowed: boolean) {
  const [state, setState] = useState({ key: currentKey, ...AT_TOP });
  if (state.key !== currentKey) setState({ key: currentKey, ...AT_TOP });
  const currentScreen = `[data-screen-key="${currentKey}"]`;
  const content = useRef<HTMLDivElement>(null);
  const { language } = useTranslation().i18n;
  const scrollsVertically = useRef(new WeakMap<Element, boolean>());
  const leftFocus = useRef<LeftFocus>(new WeakMap());

  const update = (scroller: Element | undefined) => {
    const next = scroller ? readScroll(scroller) : AT_TOP;
    setState((last) =>
      last.scrolled === next.scrolled && last.directoryTitle === next.directoryTitle ? last : { key: last.key, ...next },
    );
  };

  // biome-ignore lint/correctness/useExhaustiveDependencies: a page that returns stands where it was left, and no event tells so
  useLayoutEffect(() => {
    scrollsVertically.current = new WeakMap();
    const screen = content.current?.querySelector<HTMLElement>(currentScreen) ?? undefined;
    if (isFollowed) update(screen);
    if (!screen) return;
    takeFocus(screen, leftFocus.current);
    // A button of the bar that has the focus goes after the page that it was for.
    const button = document.activeElement?.closest('[data-workspace-panel-titlebar] button');
    const onFocusOut = () => requestAnimationFrame(() => document.activeElement === document.body && takeFocus(screen, leftFocus.current));
    button?.addEventListener('focusout', onFocusOut, { once: true });
    return () => button?.removeEventListener('focusout', onFocusOut);
  }, [currentKey]);

  // biome-ignore lint/correctness/useExhaustiveDependencies: the heading is said in another language then
  useLayoutEffect(() => {
    if (isFollowed && state.directoryTitle) update(content.current?.querySelector(currentScreen) ?? undefined);
  }, [language]);

  const isScroller = (element: Element) => {
    if (element.scrollHeight <= element.clientHeight) return false;
    const known = scrollsVertically.current.get(element);
    const scrolls = known ?? ['auto', 'scroll'].includes(getComputedStyle(element).overflowY);
    scrollsVertically.current.set(element, scrolls);
    return scrolls;
  };

  /** Of nested scrollers the outermost is the page's. */
  const onScrollCapture = ({ target, currentTarget }: UIEvent) => {
    const scrolledElement = target as Element;
    // The event may come when its page has already been left.
    if (!isFollowed || !scrolledElement.closest(currentScreen)) return;
    let scroller: Element | undefined;
    for (let element: Element | null = scrolledElement; element && element !== currentTarget; element = element.parentElement)
      if (isScroller(element)) scroller = element;
    update(scroller);
  };

  return { scrolled: isFollowed && state.scrolled, directoryTitle: state.directoryTitle, contentProps: { ref: content, onScrollCapture } };
}

/** What had the focus on each page when the user left it. */
type LeftFocus = WeakMap<Element, HTMLElement>;

/**
 * The keys that scroll mean the new page, unless the focus is on something that stays. On a page to which the user returns
 * by keys, they go on where they were.
 */
function takeFocus(screen: HTMLElement, left: LeftFocus): void {
  const { activeElement, body } = document;
  const focusedScreen = activeElement?.closest('[data-screen-key]');
  if (focusedScreen && focusedScreen !== screen) left.set(focusedScreen, activeElement as HTMLElement);
  if (activeElement !== body && (!focusedScreen || focusedScreen === screen)) return;
  const last = isByKey() && left.get(screen);
  if (last) moveFocus(last);
  if (last && document.activeElement === last) return;
  screen.tabIndex = -1;
  screen.focus({ preventScroll: true });
}

function readScroll(scroller: Element): ContentScroll {
  const scrolled = scroller.scrollTop > 0;
  const heading = scrolled ? scroller.querySelector(DIRECTORY_HEADING) : null;
  const isAbove = heading !== null && heading.getBoundingClientRect().bottom <= scroller.getBoundingClientRect().top + scroller.clientTop;
  return { scrolled, directoryTitle: isAbove ? heading.textContent.trim() : '' };
}
