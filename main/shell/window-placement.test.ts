import { existsSync, mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { FakeDesktop, type FakeWindow } from '../../tests/support/fake-desktop.ts';
import { MainWindowPlacement } from './window-placement.ts';

let directory: string;
let path: string;
let desktop: FakeDesktop;
beforeEach(() => {
  directory = mkdtempSync(join(tmpdir(), 'zelu-placement-'));
  path = join(directory, 'zelu-window-state.json');
  desktop = new FakeDesktop();
});
afterEach(() => {
  vi.restoreAllMocks();
  rmSync(directory, { recursive: true, force: true });
});

const moved = { x: 5, y: 30, width: 1000, height: 700 };

async function open(inWorkspace = true): Promise<{ placement: MainWindowPlacement; window: FakeWindow }> {
  const placement = await MainWindowPlacement.load(desktop.api, directory);
  const window = desktop.openWindow({
    path: '/',
    bridgeScript: '',
    scriptArguments: [],
    bounds: inWorkspace ? placement.workspaceBounds() : placement.entryBounds({ width: 800, height: 600 }),
  });
  placement.attach(window, inWorkspace);
  return { placement, window };
}

it('remembers where the user put the window, at each attempt to close it', async () => {
  const { window } = await open();
  window.emit('show');
  window.normalBounds = moved;
  window.emit('close', { preventDefault() {} });
  expect(JSON.parse(readFileSync(path, 'utf8'))).toEqual({ bounds: moved, displayId: 1 });
  expect((await open()).window.bounds).toEqual(moved);
});

it('saves no place that only the window manager has chosen', async () => {
  const { window } = await open();
  window.normalBounds = { ...window.normalBounds, y: window.normalBounds.y + 24 };
  window.emit('show');
  window.emit('close', { preventDefault() {} });
  expect(existsSync(path)).toBe(false);
});

it('keeps the workspace in mind while the window has the sign-in size', async () => {
  const { placement, window } = await open();
  window.normalBounds = moved;
  placement.leaveWorkspace();
  window.normalBounds = { x: 0, y: 0, width: 800, height: 600 };
  window.emit('close', { preventDefault() {} });
  expect(JSON.parse(readFileSync(path, 'utf8')).bounds).toEqual(moved);
  expect(placement.workspaceBounds()).toEqual(moved);
});

it('tries again at the next close when the file could not be written', async () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  const { placement, window } = await open();
  window.normalBounds = moved;
  rmSync(directory, { recursive: true });
  placement.save();
  expect(console.warn).toHaveBeenCalledOnce();
  mkdirSync(directory);
  placement.save();
  expect(JSON.parse(readFileSync(path, 'utf8')).bounds).toEqual(moved);
});

it.each([
  '{"bounds":{"x":0,"y":0,"width":0,"height":700},"displayId":1}',
  '{"bounds":{"x":0.5,"y":0,"width":900,"height":700},"displayId":1}',
  '{"bounds":{"x":0,"y":0,"width":900,"height":700},"displayId":"1"}',
  '{"displayId":1}',
  '{"bounds"',
  '7',
])('ignores the file %s', async (text) => {
  const { bounds } = (await open()).window;
  writeFileSync(path, text);
  expect((await open()).window.bounds).toEqual(bounds);
});
