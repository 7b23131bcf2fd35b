import { firstBelow } from '../../ui/first-below.ts';
import { scrollParent } from '../../ui/scroll-parent.ts';
import { NEW_FACT_SCROLL_MARGIN } from './new-fact-reveal.ts';

const sectionsOf = (container: Element) => [...container.querySelectorAll('[data-document-section]')];
const titleOf = (section: Element | undefined) => section?.querySelector('[data-section-title]')?.textContent.trim();

/** The title of the section that the user is reading. */
export function readingSection(container: Element | null): string | null {
  const sections = container ? sectionsOf(container) : [];
  const scroller = sections[0] && scrollParent(sections[0]);
  const line = scroller ? scroller.getBoundingClientRect().top + NEW_FACT_SCROLL_MARGIN : 0;
  return titleOf(firstBelow(sections, line)) ?? null;
}

export function returnToSection(container: Element, title: string): void {
  sectionsOf(container)
    .find((section) => titleOf(section) === title)
    ?.scrollIntoView({ block: 'start' });
}
