import { mkdtempSync, rmSync, statSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, it } from 'vitest';
import { CachedUser } from './files.ts';
import { AuthReports } from './reports.ts';
import { toAuthUserInfo } from './user-info.ts';

it('writes the user only when something has changed since the file was read', async () => {
  const directory = mkdtempSync(join(tmpdir(), 'zelu-user-'));
  const path = join(directory, 'zelu-auth-user.json');
  const profile = { id: 1, email: 'ada@example.com', analytics_user_id: `au_${'0'.repeat(32)}`, enabled_features: ['a'] };
  writeFileSync(path, JSON.stringify(toAuthUserInfo(profile)));
  const file = new CachedUser(directory, new AuthReports(console, Date.now));
  // A write replaces the file by a new one.
  const { ino } = statSync(path);

  await file.read();
  expect(await file.write(toAuthUserInfo(profile), () => true)).toBe(true);
  expect(statSync(path).ino).toBe(ino);
  await file.write(toAuthUserInfo({ ...profile, nickname: 'Ada' }), () => true);
  expect(statSync(path).ino).not.toBe(ino);
  rmSync(directory, { recursive: true });
});
