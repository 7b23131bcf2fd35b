import { createRoot } from 'react-dom/client';
import { Markdown } from '../content/markdown/markdown.tsx';
import { nextIdleTime } from '../idle.ts';
import { formatClock } from '../ui/dates.ts';

const TEXT = '# One\n\nTwo *three* `four`\n\n- [five](https://example.com)\n\n> six';

/**
 * Does what takes a page long only the first time, where nobody sees it: a time takes 20 ms then, and a text 30 ms,
 * by which the first answer would be late. Call it once the screens are loaded, or there is nothing yet that draws the text.
 */
export async function practise(): Promise<void> {
  await nextIdleTime();
  formatClock(new Date());
  const root = createRoot(document.createElement('div'));
  root.render(<Markdown text={TEXT} isStreaming />);
  await nextIdleTime();
  root.unmount();
}
