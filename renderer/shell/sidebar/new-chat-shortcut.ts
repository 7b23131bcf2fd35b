import { useEffect, useEffectEvent } from 'react';
import { hasShortcutModifier } from '../../workspace/navigation/shortcut-keys.ts';
import { isPageCovered } from '../../workspace/open-layers.ts';
import { isPlainShortcut } from '../../workspace/shortcuts.ts';

/** Starts a new chat from the application's menu and by Ctrl+N, on macOS Command+N, also while the user types. */
export function useNewChatShortcut(platform: string, onNewChat: () => void): void {
  const start = useEffectEvent(onNewChat);
  const press = useEffectEvent((event: KeyboardEvent) => {
    const isShortcut = hasShortcutModifier(event, platform) && isPlainShortcut(event, 'n');
    if (!isShortcut || event.repeat || event.defaultPrevented) return;
    event.preventDefault();
    if (!isPageCovered()) start();
  });
  useEffect(() => window.zelu?.menu?.onNewChat?.(() => start()), []);
  useEffect(() => {
    const onKey = (event: KeyboardEvent) => press(event);
    window.addEventListener('keydown', onKey);
    return () => window.removeEventListener('keydown', onKey);
  }, []);
}
