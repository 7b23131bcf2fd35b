import { type ReactNode, useEffect } from 'react';
import { classifyExternalLinkHref, FIRST_PARTY_LINK_ATTRIBUTE } from '../ui/links/external-links.ts';
import { followOutwardLink } from '../ui/links/outward-link.tsx';

const MIDDLE_BUTTON = 1;

/** Stands between every link of the page and the world outside: nothing opens unless the user has seen where it goes. */
export function ExternalLinkGuard({ children }: { children: ReactNode }) {
  useEffect(() => {
    const guard = (event: MouseEvent) => {
      if (event.defaultPrevented || !(event.target instanceof Element)) return;
      const link = event.target.closest('a[href]');
      if (!link) return;
      const href = link.getAttribute('href') ?? '';
      const options = { firstParty: link.hasAttribute(FIRST_PARTY_LINK_ATTRIBUTE) };
      const { kind } = classifyExternalLinkHref(href, options);
      if (kind === 'ignore') return;
      if (kind !== 'block' && event.type === 'auxclick' && event.button !== MIDDLE_BUTTON) return;
      event.preventDefault();
      event.stopPropagation();
      followOutwardLink(href, options);
    };

    document.addEventListener('click', guard, true);
    document.addEventListener('auxclick', guard, true);
    return () => {
      document.removeEventListener('click', guard, true);
      document.removeEventListener('auxclick', guard, true);
    };
  }, []);

  return children;
}
