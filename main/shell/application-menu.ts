import { i18n } from '../../common/i18n/i18n.ts';
import type { ReleaseActionResult, ReleaseOperationState, ReleaseSnapshot } from '../../common/release.ts';
import type { Desktop, DesktopWindow, Menu, MenuItem, MenuRole } from '../../platform/desktop/api.ts';
import { platform } from '../../platform/desktop/system.ts';
import { captureMainException } from '../analytics/analytics.ts';
import type { Application } from '../application.ts';
import { failedWith, presentReleaseRuntimeFailure } from '../servers/results.ts';
import { menuStateFromOperation } from '../updates/menu-state.ts';
import { APP_EDITION, isPackaged } from './identity.ts';

/** What the menus show of the application's state. */
export interface MenuState {
  /** A text field has its own use for some keys. */
  readonly textEditingFocus: boolean;
  readonly signedIn: boolean;
  readonly release?: ReleaseSnapshot | undefined;
}

interface MenuActions {
  readonly openSettings: (section: 'general' | 'account') => void;
  readonly checkForUpdates: () => void;
  /** Restarts Zelu into the version that has been downloaded. */
  readonly installUpdate: () => void;
  /** Goes back to the usual servers. */
  readonly restoreServer: () => void;
}

const SETTINGS_KEYS = 'CommandOrControl+,';

export interface MenuOptions extends MenuActions {
  readonly system: string;
  readonly hasDevTools: boolean;
  readonly state: MenuState;
}

/** The menus in the present language. The keys beside most items reach the page, which answers them itself. */
export function applicationMenus({ system, hasDevTools, state, ...actions }: MenuOptions): readonly Menu[] {
  const { openSettings, restoreServer } = actions;
  const isMac = system === 'darwin';
  const { t } = i18n;
  const standard = (label: string, role: MenuRole): MenuItem => ({ label, role });
  const forMac = (...items: (MenuItem | null)[]) => (isMac ? items : []);
  const elsewhere = (...items: (MenuItem | null)[]) => (isMac ? [] : items);

  const softwareSettings: MenuItem = {
    label: t('menu.release.openSoftwareSettings'),
    isEnabled: state.signedIn,
    click: () => openSettings('general'),
  };
  const { server, operation } = state.release ?? {};
  const savedServer: MenuItem = {
    label: t(server?.environmentOverrideActive ? 'menu.release.clearSavedServerOverride' : 'menu.release.restoreProductionServer'),
    isEnabled: operation?.phase === 'idle',
    click: restoreServer,
  };
  const release = [updateItem(operation, actions), softwareSettings, ...(server?.hasSavedOverride ? [savedServer] : [])];
  const application: Menu = {
    label: t('app.name'),
    items: [
      standard(t('menu.app.about'), 'about'),
      ...release,
      null,
      standard(t('menu.app.services'), 'services'),
      null,
      standard(t('menu.app.hide'), 'hide'),
      standard(t('menu.app.hideOthers'), 'hideOthers'),
      standard(t('menu.app.showAll'), 'showAll'),
      null,
      standard(t('menu.app.quit'), 'quit'),
    ],
  };
  const file: Menu = {
    label: t('menu.file'),
    items: [
      ...forMac({ label: t('menu.file.newChat'), keys: 'CommandOrControl+N', click: tell('menu.onNewChat') }, null),
      standard(t('menu.file.closeWindow'), 'close'),
      ...elsewhere(null, standard(t('menu.file.quit'), 'quit')),
    ],
  };
  const edit: Menu = {
    label: t('menu.edit'),
    items: [
      standard(t('menu.edit.undo'), 'undo'),
      standard(t('menu.edit.redo'), 'redo'),
      null,
      standard(t('menu.edit.cut'), 'cut'),
      standard(t('menu.edit.copy'), 'copy'),
      standard(t('menu.edit.paste'), 'paste'),
      ...forMac(standard(t('menu.edit.pasteAndMatchStyle'), 'pasteAndMatchStyle')),
      standard(t('menu.edit.delete'), 'delete'),
      ...elsewhere(null),
      standard(t('menu.edit.selectAll'), 'selectAll'),
      ...forMac(null, standard(t('menu.edit.speech'), 'speech')),
    ],
  };
  const view: Menu = {
    label: t('menu.view'),
    items: [
      { label: t('navigation.settings.label'), keys: SETTINGS_KEYS, click: () => openSettings('account') },
      null,
      {
        label: t('menu.view.toggleSidebar'),
        ...(!state.textEditingFocus && { keys: 'CommandOrControl+B' }),
        click: tell('menu.onToggleSidebar'),
      },
      ...forMac({ label: t('menu.view.search'), keys: 'CommandOrControl+K', click: tell('menu.onSearch') }),
      null,
      standard(t('menu.view.reload'), 'reload'),
      standard(t('menu.view.forceReload'), 'forceReload'),
      ...(hasDevTools ? [standard(t('menu.view.toggleDevTools'), 'devTools')] : []),
      null,
      standard(t('menu.view.toggleFullScreen'), 'toggleFullScreen'),
    ],
  };
  const window: Menu = {
    label: t('menu.window'),
    items: [
      standard(t('menu.window.minimize'), 'minimize'),
      ...forMac(standard(t('menu.window.zoom'), 'zoom'), null, standard(t('menu.window.bringAllToFront'), 'front')),
    ],
  };
  const help: Menu = { label: t('menu.help'), items: release };
  return isMac ? [application, file, edit, view, window] : [file, edit, view, window, help];
}

/** What can be done about newer versions at the moment. */
function updateItem(operation: ReleaseOperationState = { phase: 'idle' }, { checkForUpdates, installUpdate }: MenuActions): MenuItem {
  switch (menuStateFromOperation(operation)) {
    case 'checking':
      return { label: i18n.t('menu.app.checkingForUpdates'), isEnabled: false };
    case 'downloading':
      return { label: i18n.t('menu.app.downloadingUpdate'), isEnabled: false };
    case 'downloaded':
      return { label: i18n.t('menu.app.installUpdate'), click: installUpdate };
    default:
      return { label: i18n.t('menu.app.checkForUpdates'), click: checkForUpdates };
  }
}

const tell = (command: 'menu.onNewChat' | 'menu.onToggleSidebar' | 'menu.onSearch') => (window: DesktopWindow) => window.push(command);

type MenuHost = Pick<Application, 'requests' | 'auth' | 'followLanguage' | 'lifecycle' | 'releases' | 'updates'> & {
  readonly desktop: Pick<Desktop, 'setApplicationMenu' | 'registerShortcut' | 'showMessage'>;
  readonly main: Pick<Application['main'], 'openSettings'>;
};

/** Shows the application's menus, and builds them anew whenever something that they show has changed. */
export function installApplicationMenu(application: MenuHost): void {
  const { desktop, main, auth, requests, followLanguage, lifecycle, releases } = application;
  let textEditingFocus = false;
  const openSettings = main.openSettings.bind(main);
  const install = () =>
    desktop.setApplicationMenu(
      applicationMenus({
        system: platform(),
        hasDevTools: !isPackaged && APP_EDITION === 'dev',
        state: { textEditingFocus, signedIn: auth.getState().userinfo !== null, release: releases?.getSnapshot() },
        openSettings,
        // That feature starts after this one.
        checkForUpdates: () => void application.updates?.checkForUpdates('menu'),
        installUpdate: () => application.updates?.installDownloadedUpdate(),
        restoreServer: () => releases && void runReleaseMenuAction(desktop, () => releases.requestServerOverride(null)),
      }),
    );
  requests.handle('menu.setTextEditingFocus', (focused) => {
    if (typeof focused !== 'boolean' || focused === textEditingFocus) return;
    textEditingFocus = focused;
    install();
  });
  lifecycle.onQuit(auth.subscribe(install));
  followLanguage(install);
  releases?.onChanged(install);
  desktop.registerShortcut(SETTINGS_KEYS, () => openSettings('account'));
  install();
}

/** Tells the user, who has left the menu by then, why an action of it has changed nothing. */
export async function runReleaseMenuAction(
  desktop: Pick<Desktop, 'showMessage'>,
  action: () => Promise<ReleaseActionResult>,
): Promise<void> {
  const result = await action().catch((failure) => {
    captureMainException(failure, { error_origin: 'release-menu-action' });
    return failedWith(failure);
  });
  await presentReleaseRuntimeFailure(desktop, result).catch((failure) =>
    captureMainException(failure, { error_origin: 'release-menu-feedback' }),
  );
}
