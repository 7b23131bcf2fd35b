import type { BridgeResult } from '../../common/bridge-result.ts';
import type { ClipboardImage, CopiedFiles } from '../../common/clipboard.ts';
import type { EntryWindowSize } from '../../common/entry-window.ts';
import type { UiLanguageCode } from '../../common/i18n/languages.ts';
import type { ZeluPreferences, ZeluPreferencesPatch } from '../../common/preferences.ts';
import type { StorageCopy } from '../../common/storage-copies.ts';
import type { ThemePreference } from '../../common/theme.ts';
import { internal, notice, push, request } from '../rows.ts';
import type { ResourceContent } from './files.ts';

export interface QuitRequest {
  readonly mayAsk: boolean;
  /** This device listens to a meeting, which the user must agree to stop. */
  readonly isListening: boolean;
}

export type QuitAnswer = 'asking' | 'yes' | 'no';

export const shell = {
  appearance: {
    getTheme: request<() => ThemePreference>(),
    /** Answers the theme in force afterwards. */
    setTheme: request<(theme: ThemePreference) => ThemePreference>(),
    onChanged: push<ThemePreference>(),
  },
  keepAwake: {
    getEnabled: request<() => boolean>(),
    /** Answers the state in force afterwards. */
    setEnabled: request<(enabled: boolean) => boolean>(),
    onChanged: push<boolean>(),
  },
  preferences: {
    get: request<() => ZeluPreferences>(),
    /** Takes the keys to change, answers all preferences. */
    update: request<(patch: ZeluPreferencesPatch) => ZeluPreferences>(),
    onChanged: push<ZeluPreferences>(),
  },
  i18n: {
    /** The language of menus, tray and native dialogs. */
    getLanguage: request<() => { language: UiLanguageCode }>(),
    /** Answers the language in force afterwards. */
    setLanguage: request<(language: UiLanguageCode) => { language: UiLanguageCode }>(),
  },
  storageCopies: {
    getAll: request<() => readonly StorageCopy[]>(),
    keep: notice<(copy: StorageCopy) => void>(),
  },
  window: {
    /** Answers when the application's start-up has ended. */
    whenReady: request<() => void>(),
    /** The user closes the main window while this device listens. */
    onCloseRequested: push(),
    /** Closes the window past that question. */
    confirmClose: request<() => void>(),
    close: request<() => void>(),
    /**
     * Zelu is to quit, and the page with it. The page says with `answerQuit` whether the user agrees; where it may not ask,
     * whether nothing would be lost.
     */
    onQuitRequested: push<QuitRequest>(),
    /** "asking" comes first where the user has to decide. */
    answerQuit: notice<(answer: QuitAnswer) => void>(),
    /** Answers whether the window is maximised now. */
    toggleShellWindowMaximized: request<() => boolean>(),
    /** The size of the sign-in or the onboarding; null is the size of the workspace. */
    needsEntryWindowResize: request<(size: EntryWindowSize | null) => boolean>(),
    setEntryWindowSize: request<(size: EntryWindowSize | null) => void>(),
    /** The window has entered or left full screen; comes also after each load of the page. */
    onFullScreenChanged: internal.push<boolean>(),
  },
  menu: {
    onNewChat: push(),
    onOpenSettings: push<{ section: 'general' | 'account' }>(),
    onSearch: push(),
    onToggleSidebar: push(),
    /** Whether a text field has the focus: it has its own use for some keys that the menus show. */
    setTextEditingFocus: notice<(focused: boolean) => void>(),
  },
  deepLink: {
    /** A link from the operating system waits; `consumePending` hands it over. */
    onOpen: push(),
    /** Each link goes to one caller; null when none waits. */
    consumePending: request<() => string | null>(),
  },
  external: {
    openUrl: request<(url: string) => { ok: boolean }>(),
    /** Fetches a picture from the web. Its server doesn't learn that it is Zelu that asks. */
    fetchPicture: request<(url: string) => BridgeResult<{ value: ResourceContent }>>(),
  },
  clipboard: {
    /** Pastes where the focus is, as the keys for it do. */
    paste: request<() => void>(),
    writeText: request<(text: string) => void>(),
    readRichTextClipboardImages: request<() => readonly ClipboardImage[]>(),
    readCopiedFiles: request<() => CopiedFiles>(),
  },
};
