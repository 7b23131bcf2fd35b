import { expect, it } from 'vitest';
import { getNavigationRouteLabelKey, sidebarShortcutRouteIds } from './primary-navigation.ts';
import { hasShortcutModifier, isShortcutModifierKey, shortcutDigit } from './shortcut-keys.ts';

it('numbers the places of the sidebar, each group before its children', () => {
  expect(sidebarShortcutRouteIds()).toEqual(['for-you', 'sidekick', 'memory', 'memory.listening-recap', 'memory.file']);
});

it('labels top routes only', () => {
  expect(['memory.skill', 'task', 'toString'].map(getNavigationRouteLabelKey)).toEqual([
    'navigation.memory.skill.label',
    undefined,
    undefined,
  ]);
});

it.each([
  ['5', 'Digit5', 5],
  ['%', 'Digit5', 5],
  ['5', 'Numpad5', 5],
  ['0', 'Digit0', undefined],
  ['b', 'KeyB', undefined],
])('takes key %s at %s for digit %s', (key, code, digit) => expect(shortcutDigit({ key, code })).toBe(digit));

it.each([
  ['darwin', true, 'Meta'],
  ['linux', false, 'Control'],
])('has one modifier for shortcuts on %s', (platform, isCommand, modifier) => {
  expect(hasShortcutModifier({ metaKey: true, ctrlKey: false }, platform)).toBe(isCommand);
  expect(hasShortcutModifier({ metaKey: false, ctrlKey: true }, platform)).toBe(!isCommand);
  expect(['Meta', 'Control'].filter((key) => isShortcutModifierKey({ key }, platform))).toEqual([modifier]);
});
