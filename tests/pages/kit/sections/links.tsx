import { type ReactNode, useEffect, useState } from 'react';
import { Button } from '../../../../renderer/ui/controls/button.tsx';
import { describeDeepLink, isZeluDeepLink, parseDeepLink } from '../../../../renderer/ui/links/deep-link.ts';
import { DEEP_LINK_ATTRIBUTE, openCardReference } from '../../../../renderer/ui/links/open-link.ts';
import { isSafeHref } from '../../../../renderer/ui/links/url-safety.ts';
import { Row } from '../row.tsx';
import './links.css';

/** Links as a model may write them, by the words they stand on. */
const LINKS = {
  'a web page': 'https://example.com/page',
  'a relative page': 'notes/today',
  'a place on this page': '#Links',
  'a task': 'zelu://task/t1',
  'a script': 'java\tscript:document.title="hacked"',
  'another host': '/\t/example.com',
};

function ForeignLink({ href, children }: { href: string; children: ReactNode }) {
  if (isZeluDeepLink(href)) {
    return (
      <a href={href} {...{ [DEEP_LINK_ATTRIBUTE]: 'true' }}>
        {children}
      </a>
    );
  }
  return isSafeHref(href) ? <a href={href}>{children}</a> : children;
}

/** Stands in for the page's routing: shows where a marked link leads that is simply clicked. */
function useFollowedLink(): string {
  const [followed, setFollowed] = useState('none');
  useEffect(() => {
    const follow = (event: MouseEvent) => {
      const anchor = (event.target as Element).closest(`a[${DEEP_LINK_ATTRIBUTE}="true"]`);
      if (!anchor || event.ctrlKey || event.shiftKey || event.altKey || event.metaKey) return;
      event.preventDefault();
      setFollowed(describeDeepLink(parseDeepLink(anchor.getAttribute('href'))));
    };
    document.addEventListener('click', follow, true);
    return () => document.removeEventListener('click', follow, true);
  }, []);
  return followed;
}

export function Links() {
  const followed = useFollowedLink();
  const [count, setCount] = useState(0);
  return (
    <>
      <Row label={`Application link that was followed last: ${followed}`}>
        <Button onClick={() => openCardReference('zelu://task/t1')}>Card row of a task</Button>
        <Button onClick={() => openCardReference('https://example.com/source')}>Research source</Button>
        <Button data-many-links="" onClick={() => setCount(count ? 0 : 1000)}>
          A text with 1,000 links
        </Button>
      </Row>
      <p>
        An answer may link to{' '}
        {Object.entries(LINKS).map(([words, href]) => (
          <span key={words}>
            <ForeignLink href={href}>{words}</ForeignLink>,{' '}
          </span>
        ))}
        and more.
      </p>
      {Array.from({ length: count / 50 }, (_, paragraph) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: the links never change
        <p key={paragraph} className="kit-long-text">
          {Array.from({ length: 50 }, (_, index) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: as above
            <ForeignLink key={index} href={Object.values(LINKS)[index % 6] as string}>
              link {paragraph * 50 + index},{' '}
            </ForeignLink>
          ))}
        </p>
      ))}
    </>
  );
}
