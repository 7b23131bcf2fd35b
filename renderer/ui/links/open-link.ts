import { isZeluDeepLink } from './deep-link.ts';
import { isSafeHref } from './url-safety.ts';

/**
 * Follows links for controls that are no anchors themselves, such as a card's row. Each link is clicked through
 * a real anchor, so that it passes the same guards of the page as one that the user pressed.
 */

/** Marks anchors whose link the application itself follows. */
export const DEEP_LINK_ATTRIBUTE = 'data-zelu-deeplink';

/** An unsafe link does nothing. */
export function openExternalReference(href: string): void {
  if (!isSafeHref(href)) return;
  clickTransientAnchor(href, (anchor) => {
    anchor.target = '_blank';
    anchor.rel = 'noopener noreferrer';
  });
}

export function openCardReference(href: string): void {
  if (isZeluDeepLink(href)) clickTransientAnchor(href, (anchor) => anchor.setAttribute(DEEP_LINK_ATTRIBUTE, 'true'));
  else openExternalReference(href);
}

function clickTransientAnchor(href: string, configure: (anchor: HTMLAnchorElement) => void): void {
  const anchor = document.createElement('a');
  anchor.href = href;
  anchor.style.display = 'none';
  configure(anchor);
  document.body.append(anchor);
  try {
    anchor.click();
  } finally {
    anchor.remove();
  }
}
