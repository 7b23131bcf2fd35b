import { type ReactNode, useEffect } from 'react';
import { useTranslation } from 'react-i18next';
import { confirm } from '../ui/dialogs/alert-queue.ts';
import {
  classifyExternalLinkHref,
  type DisplayedAddress,
  FIRST_PARTY_LINK_ATTRIBUTE,
  followExternalUrl,
} from '../ui/links/external-links.ts';

const MIDDLE_BUTTON = 1;

/** The explanation for links that open another program than the browser. */
const EXPLANATIONS: Readonly<Record<string, 'externalLink.bodyMail' | 'externalLink.bodyPhone'>> = {
  'mailto:': 'externalLink.bodyMail',
  'tel:': 'externalLink.bodyPhone',
};

/** Stands between every link of the page and the world outside: nothing opens unless the user has seen where it goes. */
export function ExternalLinkGuard({ children }: { children: ReactNode }) {
  const { t } = useTranslation();

  useEffect(() => {
    let isAsking = false;

    const ask = async (url: string, { scheme, destination, rest }: DisplayedAddress) => {
      if (isAsking) return;
      isAsking = true;
      try {
        await confirm({
          title: t('externalLink.title'),
          description: (
            <>
              {t(EXPLANATIONS[scheme] ?? 'externalLink.body')}
              {'\n\n'}
              {scheme}
              <strong>{destination}</strong>
              {rest}
            </>
          ),
          confirmLabel: t('externalLink.open'),
          cancelLabel: t('externalLink.cancel'),
          // Not awaited: the dialog closes as soon as the user has agreed.
          action: () => void followExternalUrl(url),
        });
      } finally {
        isAsking = false;
      }
    };

    const guard = (event: MouseEvent) => {
      if (event.defaultPrevented || !(event.target instanceof Element)) return;
      const link = event.target.closest('a[href]');
      if (!link) return;
      const firstParty = link.hasAttribute(FIRST_PARTY_LINK_ATTRIBUTE);
      const decision = classifyExternalLinkHref(link.getAttribute('href') ?? '', { firstParty });
      if (decision.kind === 'ignore') return;
      if (decision.kind !== 'block' && event.type === 'auxclick' && event.button !== MIDDLE_BUTTON) return;
      event.preventDefault();
      event.stopPropagation();
      if (decision.kind === 'open') void followExternalUrl(decision.url);
      if (decision.kind === 'confirm') void ask(decision.url, decision.display);
    };

    document.addEventListener('click', guard, true);
    document.addEventListener('auxclick', guard, true);
    return () => {
      document.removeEventListener('click', guard, true);
      document.removeEventListener('auxclick', guard, true);
    };
  }, [t]);

  return children;
}
