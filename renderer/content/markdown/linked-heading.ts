import type { MouseEvent } from 'react';
import styles from './markdown.module.css';

/** As most programs name headings in links: "#next-steps" leads to "Next steps!". */
const linkNameOf = ({ textContent }: Element): string =>
  textContent
    .trim()
    .toLowerCase()
    .replace(/[^\p{L}\p{M}\p{N}\s_-]/gu, '')
    .replace(/\s/g, '-');

/** Follows a link within a text. The address of the page around it stays as it is. */
export function showLinkedHeading(event: MouseEvent<HTMLAnchorElement>): void {
  event.preventDefault();
  const link = event.currentTarget;
  const wanted = link.hash.slice(1).toLowerCase();
  const counts = new Map<string, number>();
  for (const heading of link.closest(`.${styles.markdown}`)?.querySelectorAll('h1, h2, h3, h4, h5, h6') ?? []) {
    const name = linkNameOf(heading);
    const count = counts.get(name) ?? 0;
    counts.set(name, count + 1);
    // The second one of a name is "times-1".
    if (encodeURI(count > 0 ? `${name}-${count}` : name).toLowerCase() === wanted) return heading.scrollIntoView();
  }
}
