import { beforeAll, expect, it } from 'vitest';
import { setupI18n } from '../../common/i18n/i18n.ts';
import { avatarFileProblem } from './avatar-file.ts';

beforeAll(() => setupI18n([], { language: 'en' }));

const MAX = 5 * 1024 * 1024;

it.each([
  ['image/gif', MAX + 1, 'Choose a PNG, JPEG, or WebP image.'],
  ['image/png', MAX + 1, 'Image is too large (max 5 MB).'],
  ['image/webp', MAX, null],
])('judges a photo of type %s with %i bytes', (type, size, problem) => {
  expect(avatarFileProblem({ type, size })).toBe(problem);
});
