import Link from 'lucide-react/icons/link';
import { Fragment } from 'react';
import { asRecord, cleanText } from '../../../../common/loose-values.ts';
import { openExternalReference } from '../../../ui/links/open-link.ts';
import { isSafeHref } from '../../../ui/links/url-safety.ts';
import { type CardRendererProps, translate } from '../card-context.ts';
import { linkHost } from '../components/values.ts';
import type { LocalCard } from '../model/local-card.ts';
import styles from './research-card.module.css';
import { fillIn, listOf } from './typed-card.tsx';

const MAX_DOMAINS_SHOWN = 3;

/** The addresses in the links of a card. */
export const extractLinkUrls = ({ payload }: LocalCard): string[] =>
  (payload?.components ?? [])
    .filter(({ type }) => type === 'Link')
    .flatMap(({ props }) => listOf(props.links))
    .flatMap((link) => cleanText(asRecord(link)?.url) || []);

/** One address of each site, by the name that people know the site by. */
function sitesOf(urls: readonly string[]): [site: string, url: string][] {
  const sites = new Map<string, string>();
  for (const url of urls.filter(isSafeHref)) {
    const site = linkHost(url);
    if (site && !sites.has(site)) sites.set(site, url);
  }
  return [...sites];
}

/** What the assistant looks into, and afterwards where it looked. */
export function ResearchCardRenderer({ card, props, ctx }: CardRendererProps) {
  const headline = cleanText(props.headline);
  if (!headline) return null;
  if (props.status === 'running') {
    const probe = listOf(props.probes).map(cleanText).filter(Boolean).at(-1);
    return <p className={styles.line}>{probe ?? fillIn(translate(ctx, 'chat.card.research.searching'), 'topic', headline)}</p>;
  }
  const sites = props.status === 'done' ? sitesOf(extractLinkUrls(card)) : [];
  if (sites.length === 0) return null;
  const others = sites.length - MAX_DOMAINS_SHOWN;
  return (
    <p className={styles.line}>
      <Link size={12} strokeWidth={1.8} aria-hidden />
      {sites.slice(0, MAX_DOMAINS_SHOWN).map(([site, url], index) => (
        <Fragment key={site}>
          {index > 0 && <span aria-hidden>·</span>}
          <button type="button" onClick={() => openExternalReference(url)}>
            {site}
          </button>
        </Fragment>
      ))}
      {others > 0 && <span>{`· +${others}`}</span>}
    </p>
  );
}
