import { useEffect, useEffectEvent, useRef } from 'react';
import { Button } from '../../ui/controls/button.tsx';
import { Spinner } from '../../ui/controls/spinner.tsx';
import type { HomePagination } from '../records.ts';
import styles from './feed-page.module.css';

/** The next page is asked for when the end of the list comes so near to what is seen. */
const LOAD_AHEAD_PX = 400;

/** Reads the list on as the user comes to its end. After a failure that waits for their press. */
export function FeedLoadMore({ pagination, scroller }: { pagination: HomePagination; scroller: HTMLElement }) {
  const { loading, failed, title, retryTitle, onNext } = pagination;
  const end = useRef<HTMLDivElement>(null);
  const canAsk = !loading && !failed;
  const askForNextPage = useEffectEvent(onNext);

  // Each page gets a new observer, which looks at once. One that stays would not tell of an end that a page pushes out
  // of reach while the user scrolls it back.
  useEffect(() => {
    if (!canAsk || !end.current || !globalThis.IntersectionObserver) return;
    const look = (entries: readonly IntersectionObserverEntry[]) => {
      if (entries.some(({ isIntersecting }) => isIntersecting)) askForNextPage();
    };
    const observer = new IntersectionObserver(look, { root: scroller, rootMargin: `0px 0px ${LOAD_AHEAD_PX}px` });
    observer.observe(end.current);
    return () => observer.disconnect();
  }, [canAsk, scroller]);

  return (
    <div ref={end} className={styles.more}>
      {loading && <Spinner label={title} />}
      {!loading && failed && (
        <Button size="sm" shape="pill" onClick={onNext}>
          {retryTitle || title}
        </Button>
      )}
    </div>
  );
}
