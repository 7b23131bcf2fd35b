// @vitest-environment jsdom
import { cleanup, fireEvent, render } from '@testing-library/react';
import { afterEach, expect, it } from 'vitest';
import { resolveSkillIcon } from './skill-glyphs.ts';
import { SkillIconVisual } from './skill-icon.tsx';

afterEach(cleanup);

// The rows pin down the order of precedence. A known name beats the title, in whatever case it is
// written; an unknown one falls back to the title; and of two matching title patterns the earlier
// one wins, as 'spec' does over 'document'.
it.each([
  [{ icon: 'LIST-TODO', title: 'Mail to-dos' }, 'ListTodo'],
  [{ icon: 'unheard-of', title: 'Weekly summary by Email' }, 'MailOpen'],
  [{ title: 'Spec document' }, 'PencilRuler'],
  [{ title: 'Investor update' }, 'FileSpreadsheet'],
  [{}, 'Atom'],
])('draws %o as %s', (skill, name) => {
  expect(resolveSkillIcon(skill)).toHaveProperty('displayName', name);
});

it('draws a glyph while there is no picture, and tries each new address', () => {
  const { container, rerender } = render(<SkillIconVisual skill={{ iconUrl: 'https://a.example/1.png' }} size={14} />);
  const picture = () => container.querySelector('img')?.src;
  expect(picture()).toBe('https://a.example/1.png');
  // jsdom doesn't load the picture by itself here, so the failure is fired by hand.
  fireEvent.error(container.querySelector('img') as HTMLElement);
  expect([picture(), container.querySelector('svg') !== null]).toEqual([undefined, true]);
  rerender(<SkillIconVisual skill={{ iconUrl: 'https://a.example/2.png' }} size={14} />);
  expect(picture()).toBe('https://a.example/2.png');
  // The address stays the same and only the variant changes, so the variant alone accounts for the
  // missing picture.
  rerender(<SkillIconVisual skill={{ iconUrl: 'https://a.example/2.png' }} size={14} variant="glyph" />);
  expect(picture()).toBeUndefined();
});
