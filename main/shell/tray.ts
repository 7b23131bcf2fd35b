import { i18n } from '../../common/i18n/i18n.ts';
import type { Desktop } from '../../platform/desktop/api.ts';
import { platform } from '../../platform/desktop/system.ts';
import { trayIconPath } from './icons.ts';

interface TrayActions {
  readonly openMainWindow: () => void;
  readonly openSettings: () => void;
  readonly quit: () => void;
}

/** Shows the tray icon with its menu, whose texts follow the language with `rebuildMenu`. */
export function installTray(
  desktop: Desktop,
  { openMainWindow, openSettings, quit }: TrayActions,
): { rebuildMenu(): void; dispose(): void } {
  const tray = desktop.createTray(trayIconPath(), platform() === 'win32' ? openMainWindow : undefined);
  const rebuildMenu = () => {
    tray.setToolTip(i18n.t('app.name'));
    tray.setMenu([
      { label: i18n.t('tray.open'), click: openMainWindow },
      { label: i18n.t('navigation.settings.label'), click: openSettings },
      null,
      { label: i18n.t('menu.app.quit'), click: quit },
    ]);
  };
  rebuildMenu();
  return { rebuildMenu, dispose: () => tray.dispose() };
}
