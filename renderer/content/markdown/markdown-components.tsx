import Hash from 'lucide-react/icons/hash';
import { type ComponentProps, type ReactNode, useState } from 'react';
import type { Components, ExtraProps } from 'streamdown/core';
import { ImageFallback } from '../../ui/files/image-fallback.tsx';
import { ForeignImage } from '../../ui/images/foreign-image.tsx';
import type { ResourceImageProps } from '../../ui/images/resource-image.tsx';
import { parseDeepLink } from '../../ui/links/deep-link.ts';
import { DEEP_LINK_ATTRIBUTE } from '../../ui/links/open-link.ts';
import { isSafeHref, isSafeImageSrc } from '../../ui/links/url-safety.ts';
import { imageViewerTriggerProps } from '../images/image-viewer.ts';
import { showLinkedHeading } from './linked-heading.ts';
import styles from './markdown.module.css';
import { decodeDeepLinkSentinel, isInlineQuoteSentinel, isTopicDeepLink } from './product-links.ts';

/** How links and pictures of a model's text are drawn. What isn't safe stays readable, and does nothing. */

export type RenderImage = (src: string, alt: string) => ReactNode;

function MarkdownLink({ href, target, title, node, children, ...others }: ComponentProps<'a'> & ExtraProps) {
  const attributes = { ...others, 'data-tooltip': title };
  if (isInlineQuoteSentinel(href)) {
    return (
      <span className={styles.markdownInlineQuote} data-zelu-inline-quote="true">
        {children}
      </span>
    );
  }
  const deepLink = decodeDeepLinkSentinel(href);
  if (deepLink) return <ProductLink {...attributes} href={deepLink} label={children} />;
  if (isSafeHref(href)) {
    const withinText = href?.startsWith('#') && { onClick: showLinkedHeading };
    return (
      <a {...attributes} {...withinText} href={href} rel="noopener noreferrer nofollow">
        {children}
      </a>
    );
  }
  return (
    <span className={styles.markdownUnsafe} data-unsafe-link="true">
      {children}
    </span>
  );
}

/** What has a mark of its own where a quote names it as its source. */
function markedKindOf(href: string): 'recap' | 'file' | undefined {
  const target = parseDeepLink(href);
  if (target?.kind === 'listening-recap') return 'recap';
  return target?.kind === 'detail' && target.detail.type === 'resource' ? 'file' : undefined;
}

function ProductLink({ href, label, ...attributes }: ComponentProps<'a'> & { href: string; label: ReactNode }) {
  const link = { ...attributes, href, rel: 'nofollow', [DEEP_LINK_ATTRIBUTE]: 'true', 'data-opens': markedKindOf(href) };
  if (!isTopicDeepLink(href)) return <a {...link}>{label}</a>;
  return (
    <a {...link} className={styles.markdownTopicPill}>
      <Hash className={styles.markdownTopicPillIcon} size="1em" strokeWidth={2} aria-hidden />
      <span className={styles.markdownTopicPillLabel}>{label}</span>
    </a>
  );
}

export function MarkdownImage(image: ResourceImageProps) {
  const [failed, setFailed] = useState(false);
  if (failed) return <ImageFallback variant="preview" onRetry={() => setFailed(false)} />;
  return <ForeignImage {...image} onLoad={(loaded) => setFailed(!loaded)} />;
}

function ViewedImage({ src, alt = '', title, node, ...attributes }: Omit<ComponentProps<'img'>, 'onLoad'> & ExtraProps) {
  if (typeof src !== 'string' || !isSafeImageSrc(src)) return <UnsafeImage alt={alt} />;
  const trigger = imageViewerTriggerProps({ src, ...(alt && { name: alt }) });
  return <MarkdownImage key={src} {...attributes} {...trigger} data-tooltip={title} url={src} alt={alt} draggable={false} />;
}

const UnsafeImage = ({ alt }: { alt: string }) => <span className={styles.markdownUnsafe}>{alt}</span>;

export const markdownComponents: Components = { a: MarkdownLink, img: ViewedImage };

/** Lets the caller draw the pictures that are safe. */
export function markdownComponentsWithImage(renderImage: RenderImage): Components {
  return {
    ...markdownComponents,
    img: ({ src, alt = '' }) => (typeof src === 'string' && isSafeImageSrc(src) ? renderImage(src, alt) : <UnsafeImage alt={alt} />),
  };
}
