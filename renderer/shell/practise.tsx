import { createRoot } from 'react-dom/client';
import { loadMarkdownRenderer, Markdown } from '../content/markdown/markdown.tsx';
import { nextIdleTime } from '../idle.ts';
import { formatClock } from '../ui/dates.ts';

const TEXT = '# One\n\nTwo *three* `four`\n\n- [five](https://example.com)\n\n> six';

/**
 * Does what takes a page long only the first time, where nobody sees it: a time takes 20 ms then, and a text 30 ms,
 * by which the first answer would be late.
 */
export async function practise(): Promise<void> {
  await nextIdleTime();
  formatClock(new Date());
  await loadMarkdownRenderer();
  const root = createRoot(document.createElement('div'));
  root.render(<Markdown text={TEXT} isStreaming />);
  await nextIdleTime();
  root.unmount();
}
