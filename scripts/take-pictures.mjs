import { spawnSync } from 'node:child_process';
import { mkdtempSync, readdirSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import sharp from 'sharp';
import { root } from './build.mjs';
import { main, setUp } from './setup.mjs';

/** Takes the pictures of the README, in light and dark. Run it after a change of the pages that they show; they are committed. */

const COLORS = 256;

await main(async () => {
  const { chromium } = await setUp({ forTests: true });
  const taken = mkdtempSync(join(tmpdir(), 'zelu-pictures-'));
  try {
    const clock = join(taken, 'clock');
    writeFileSync(clock, '0');
    const { status } = spawnSync(
      process.execPath,
      [join(root, 'node_modules/vitest/vitest.mjs'), 'run', '--config', 'tests/pictures/vitest.config.ts'],
      {
        cwd: root,
        stdio: 'inherit',
        env: { ...process.env, ZELU_TEST_CHROMIUM: chromium, PICTURES: taken, PICTURES_CLOCK: clock },
      },
    );
    if (status !== 0) return 1;
    for (const name of readdirSync(taken).filter((name) => name.endsWith('.png')))
      await sharp(join(taken, name))
        .png({ palette: true, colors: COLORS, effort: 10 })
        .toFile(join(root, 'tests/pictures', name));
    return 0;
  } finally {
    rmSync(taken, { recursive: true });
  }
});
