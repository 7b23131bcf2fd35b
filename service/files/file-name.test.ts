import { expect, it } from 'vitest';
import { fileNameOf } from './file-name.ts';

it.each([
  ['Plan A/B: *now*? – 5:30 pm', 'Plan A B now – 5.30 pm.md'],
  // Shown, this would read "dm.2 naJ – exe.png".
  ['\u202Egnp.exe – Jan 2', 'gnp.exe – Jan 2.md'],
  ['\u2067\u202E', 'Untitled.md'],
])('calls a file about “%s” “%s”', (title, name) => {
  expect(fileNameOf(title)).toBe(name);
});
