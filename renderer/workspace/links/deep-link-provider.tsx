import { createContext, type ReactNode, useContext, useEffect, useState } from 'react';
import { DEEP_LINK_ATTRIBUTE } from '../../ui/links/open-link.ts';
import { useLatest } from '../../use-latest.ts';
import { type DeepLinkCapabilities, DeepLinkRouter } from './deep-link-router.ts';

type HandleDeepLink = (url: string) => void;

const DeepLinkContext = createContext<HandleDeepLink | undefined>(undefined);

/** Follows application links: those that a component inside hands over, and those that the user clicks anywhere in the page. */
export function DeepLinkProvider({ capabilities, children }: { capabilities: DeepLinkCapabilities; children: ReactNode }) {
  const latest = useLatest(capabilities);
  const [handleDeepLink] = useState(() => (url: string) => void new DeepLinkRouter(latest.current).handle(url));

  useEffect(() => {
    const follow = (event: MouseEvent) => {
      if (event.defaultPrevented || !(event.target instanceof Element)) return;
      const href = event.target.closest(`a[${DEEP_LINK_ATTRIBUTE}="true"]`)?.getAttribute('href');
      if (!href) return;
      // However it is clicked, such a link never leads the page or a browser anywhere.
      event.preventDefault();
      event.stopPropagation();
      const isPlain = event.button === 0 && !(event.metaKey || event.ctrlKey || event.shiftKey || event.altKey);
      if (event.type === 'click' && isPlain) new DeepLinkRouter(latest.current).handle(href, latest.current.openInAppTab);
    };
    document.addEventListener('click', follow, true);
    document.addEventListener('auxclick', follow, true);
    return () => {
      document.removeEventListener('click', follow, true);
      document.removeEventListener('auxclick', follow, true);
    };
  }, [latest]);

  return <DeepLinkContext value={handleDeepLink}>{children}</DeepLinkContext>;
}

/** For components that may also be shown outside the workspace, where nothing follows links. */
export const useOptionalDeepLink = (): HandleDeepLink | undefined => useContext(DeepLinkContext);

export function useDeepLink(): HandleDeepLink {
  const handleDeepLink = useOptionalDeepLink();
  if (!handleDeepLink) throw new Error('useDeepLink must be used inside DeepLinkProvider');
  return handleDeepLink;
}
