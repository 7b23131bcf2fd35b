import { i18n } from '../../../common/i18n/i18n.ts';
import { confirm } from '../dialogs/alert-queue.ts';
import { classifyExternalLinkHref, type DisplayedAddress, followExternalUrl } from './external-links.ts';

/** The explanation for links that open another program than the browser. */
const EXPLANATIONS: Readonly<Record<string, 'externalLink.bodyMail' | 'externalLink.bodyPhone'>> = {
  'mailto:': 'externalLink.bodyMail',
  'tel:': 'externalLink.bodyPhone',
};

let isAsking = false;

async function ask(url: string, { scheme, destination, rest }: DisplayedAddress): Promise<void> {
  if (isAsking) return;
  isAsking = true;
  try {
    await confirm({
      title: i18n.t('externalLink.title'),
      description: (
        <>
          {i18n.t(EXPLANATIONS[scheme] ?? 'externalLink.body')}
          {'\n\n'}
          {scheme}
          <strong>{destination}</strong>
          {rest}
        </>
      ),
      confirmLabel: i18n.t('externalLink.open'),
      cancelLabel: i18n.t('externalLink.cancel'),
      // Not awaited: the dialog closes as soon as the user has agreed.
      action: () => void followExternalUrl(url),
    });
  } finally {
    isAsking = false;
  }
}

/** Follows a link out of the application, which the user may have to allow first. */
export function followOutwardLink(href: string, options?: { firstParty: boolean }): void {
  const decision = classifyExternalLinkHref(href, options);
  if (decision.kind === 'open') void followExternalUrl(decision.url);
  if (decision.kind === 'confirm') void ask(decision.url, decision.display);
}
