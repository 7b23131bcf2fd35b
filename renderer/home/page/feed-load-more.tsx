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
  const askForNextPage = useEffectEvent(() => {
    if (!loading && !failed) onNext();
  });

  useEffect(() => {
    if (!end.current || !globalThis.IntersectionObserver) return;
    const observer = new IntersectionObserver((entries) => entries.some(({ isIntersecting }) => isIntersecting) && askForNextPage(), {
      root: scroller,
      rootMargin: `0px 0px ${LOAD_AHEAD_PX}px`,
    });
    observer.observe(end.current);
    return () => observer.disconnect();
  }, [scroller]);

  // A page can be too short to push the end out of reach, and the observer only tells of changes.
  useEffect(() => {
    if (loading || failed || !end.current) return;
    const distance = end.current.getBoundingClientRect().top - scroller.getBoundingClientRect().bottom;
    if (distance <= LOAD_AHEAD_PX) askForNextPage();
  }, [loading, failed, scroller]);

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
