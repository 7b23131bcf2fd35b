import { type ReactNode, useEffect, useRef, useState } from 'react';
import { WorkspacePanelActions } from './panel-actions.tsx';

/** What a page calls itself in its heading. The title bar names it only while that is out of sight. */
export function PageTitle({ children }: { children: ReactNode }) {
  const text = useRef<HTMLSpanElement>(null);
  const [isInSight, setInSight] = useState(true);
  useEffect(() => {
    if (!text.current) return;
    const observer = new IntersectionObserver((entries) => {
      const { isIntersecting = true, boundingClientRect } = entries.at(-1) ?? {};
      // In a panel that is still to slide in, it stands beside the window.
      setInSight(isIntersecting || (boundingClientRect?.left ?? 0) >= innerWidth);
    });
    observer.observe(text.current);
    return () => observer.disconnect();
  }, []);
  return (
    <>
      <WorkspacePanelActions hideTitle={isInSight} />
      <span ref={text}>{children}</span>
    </>
  );
}
