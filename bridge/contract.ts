import type { EventSignal, ModuleEvent, NotificationBanner } from '../common/agent-events.ts';
import type { BridgeResult } from '../common/bridge-result.ts';
import type { DevicesState } from '../common/devices-state.ts';
import type { EnvironmentInfo, LogExportAnswer } from '../common/diagnostics.ts';
import type { EntryWindowSize } from '../common/entry-window.ts';
import type { UiLanguageCode } from '../common/i18n/languages.ts';
import type { ZeluPreferences, ZeluPreferencesPatch } from '../common/preferences.ts';
import type { RoutineStatusChange } from '../common/routine-records.ts';
import type {
  EditUserInfoAnswer,
  EditUserInfoInput,
  EmailCodeAnswer,
  LogoutOthersAnswer,
  SignInAnswer,
  SignInState,
} from '../common/sign-in.ts';
import type { ThemePreference } from '../common/theme.ts';
import type { ListRoutinesResponse, RoutineEntry } from '../main/services/routine/messages.ts';
import type { LevelProbeSample, LevelProbeStart, LevelProbeTarget } from './level-probe.ts';
import { internal, later, type Mark, type PageMethod, push, type Row, request } from './rows.ts';

/**
 * What pages can ask of the main process: one row per method of `window.zelu`, by namespace.
 * The bridge script builds its methods from this table, the main process registers its handlers
 * by it, and the pages' types come from it. The channel of a row is its namespace, a dot and its name.
 *
 * `later` marks a method that nothing answers yet; pages don't see it. Whoever writes the handler takes the
 * mark away and says what the method takes and answers: `request<(enabled: boolean) => boolean>()`.
 */

type Unsubscribe = (subscriptionId: string) => BridgeResult;

export const contract = {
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
  release: {
    getSnapshot: later.request(),
    onChanged: later.push(),
    requestServerOverride: later.request(),
    setWebViewBaseUrlOverride: later.request(),
  },
  updates: {
    check: later.request<() => void>(),
    download: later.request<() => void>(),
    install: later.request<() => void>(),
    getState: later.request(),
    onStateChanged: later.push(),
  },
  diagnostics: {
    exportLogs: later.request<() => LogExportAnswer>(),
    getEnvironmentInfo: later.request<() => EnvironmentInfo>(),
    relaunch: later.request<() => void>(),
    openDevTools: later.request<() => void>(),
  },
  window: {
    /** Answers when the application's start-up has ended. */
    whenReady: request<() => void>(),
    /** The user closes the main window while this device listens. */
    onCloseRequested: push(),
    /** Closes the window past that question. */
    confirmClose: request<() => void>(),
    close: request<() => void>(),
    /** Answers whether the window is maximised now. */
    toggleShellWindowMaximized: request<() => boolean>(),
    /** The size of the sign-in or the onboarding; null is the size of the workspace. */
    needsEntryWindowResize: request<(size: EntryWindowSize | null) => boolean>(),
    setEntryWindowSize: request<(size: EntryWindowSize | null) => void>(),
    /** The window has entered or left full screen; comes also after each load of the page. */
    onFullScreenChanged: internal.push<boolean>(),
  },
  menu: {
    onNewChat: later.push(),
    onOpenSettings: later.push(),
    onSearch: later.push(),
    onToggleSidebar: later.push(),
    /** Whether a text field has the focus, for the items of the edit menu. */
    setTextEditingFocus: later.notice<(focused: boolean) => void>(),
  },
  deepLink: {
    /** A link from the operating system waits; `consumePending` hands it over. */
    onOpen: later.push(),
    consumePending: later.request(),
  },
  external: { openUrl: request<(url: string) => { ok: boolean }>() },
  clipboard: {
    writeText: later.request<(text: string) => void>(),
    readRichTextClipboardImages: later.request(),
    readCopiedFiles: later.request(),
  },
  i18n: {
    /** The language of menus, tray and native dialogs. */
    getLanguage: request<() => { language: UiLanguageCode }>(),
    /** Answers the language in force afterwards. */
    setLanguage: request<(language: UiLanguageCode) => { language: UiLanguageCode }>(),
  },
  screenshot: { captureInteractive: later.request() },
  quickCapture: { pickFiles: later.request() },
  preferences: {
    get: request<() => ZeluPreferences>(),
    /** Takes the keys to change, answers all preferences. */
    update: request<(patch: ZeluPreferencesPatch) => ZeluPreferences>(),
    onChanged: push<ZeluPreferences>(),
  },
  auth: {
    getState: request<() => SignInState>(),
    onStateChanged: push<SignInState>(),
    revalidate: request<() => SignInState>(),
    getAccessToken: request<() => string | null>(),
    /** Name the token that was refused: then many refusals of it cost one refresh. */
    refreshAccessToken: request<(refusedToken?: string) => string | null>(),
    sendEmailCode: request<(request: { email: string }) => EmailCodeAnswer>(),
    loginEmail: request<(request: { email: string; code: string }) => SignInAnswer>(),
    loginGoogle: request<() => SignInAnswer>(),
    loginApple: request<() => SignInAnswer>(),
    cancelGoogleLogin: request<() => void>(),
    cancelAppleLogin: request<() => void>(),
    logout: request<() => SignInState>(),
    logoutOtherDevices: request<() => LogoutOthersAnswer>(),
    edit: request<(change: EditUserInfoInput) => EditUserInfoAnswer>(),
  },
  devices: {
    getState: request<() => DevicesState>(),
    refresh: request<() => DevicesState>(),
    setEnabled: request<(accountId: number, enabled: boolean) => DevicesState>('accountId', 'enabled'),
    onChanged: later.push(),
  },
  userPrivacy: {
    refresh: later.request(),
    setContentReview: later.request('accountId', 'enabled', 'copyLanguage'),
  },
  events: {
    onTask: push<ModuleEvent>(),
    onTodo: push<ModuleEvent>(),
    onChat: push<ModuleEvent>(),
    onListening: push<ModuleEvent>(),
    onCapture: push<ModuleEvent>(),
    onEditor: push<ModuleEvent>(),
    onResource: push<ModuleEvent>(),
    onCard: push<ModuleEvent>(),
    onConnector: push<ModuleEvent>(),
    onInsight: push<ModuleEvent>(),
    onTopic: push<ModuleEvent>(),
    onProactive: push<ModuleEvent>(),
    onSidekick: push<ModuleEvent>(),
    /** The connection to the agent's events was lost, or is there again: read anew what may have changed meanwhile. */
    onSignal: push<EventSignal>(),
    getWeakNetwork: request<() => boolean>(),
    onWeakNetworkChanged: push<boolean>(),
    /** The banner to show, or null when none is to stay. */
    onNotification: push<NotificationBanner | null>(),
  },
  floatingWindow: {
    startDrag: later.request<() => void>(),
    setHitRegion: later.request(),
    setGlassRect: later.request('rect', 'options'),
    getVisibility: later.request(),
    onVisibilityChanged: later.push(),
    focusMain: later.request<() => void>(),
    openQuickCaptureNote: later.request<() => void>(),
    openWorkspaceTarget: later.request(),
    onWorkspaceTargetRequested: later.push(),
    requestListeningStart: later.request<() => void>(),
    onListeningStartRequested: later.push(),
    /** Whether a waiting start was taken. */
    consumeListeningStart: later.request<() => boolean>(),
    dismiss: later.request<() => void>(),
  },
  listening: {
    /** Starts a session, recovers this device's own or takes over another device's. */
    engage: later.request('trigger', 'meetingOccurrenceId'),
    start: later.request(),
    takeOver: later.request(),
    stop: later.request<() => void>(),
    getState: later.request(),
    onState: later.push(),
    getCaptureStatus: later.request(),
    onCaptureStatus: later.push(),
    getCaptureMute: later.request(),
    setCaptureMute: later.request(),
    onCaptureMute: later.push(),
    getCaptureDiagnostics: later.request(),
    onCaptureDiagnostics: later.push(),
    getStateDiagnostics: later.request(),
    onStateDiagnostics: later.push(),
    setProactiveVariant: later.request(),
    subscribeTranscript: later.request(),
    unsubscribeTranscript: later.request<Unsubscribe>('subscriptionId'),
    onTranscriptEvent: later.push(),
    subscribeEffort: later.request(),
    unsubscribeEffort: later.request<Unsubscribe>('subscriptionId'),
    onEffortEvent: later.push(),
    fetchEffort: later.request(),
    updateEffort: later.request(),
    startAudioSegment: later.request<() => void>(),
    stopAudioSegment: later.request<() => void>(),
    retryAudioSegment: later.request<() => void>(),
    getAudioSegmentState: later.request(),
    onAudioSegmentState: later.push(),
    onQuickCaptureNoteRequested: later.push(),
    runSelfTest: later.request(),
  },
  meeting: {
    getState: later.request(),
    onStateChanged: later.push(),
    dismiss: later.request<() => void>(),
    keepListening: later.request<() => void>(),
  },
  audioDevices: {
    listInputDevices: later.request(),
    getSelected: later.request(),
    setSelected: later.request(),
    startLevelProbe: later.request<(uid?: string | null, target?: LevelProbeTarget) => LevelProbeStart>('uid', 'target'),
    /** Will be `internal`: the bridge script asks this by itself when a page's last listener leaves. */
    stopLevelProbe: later.request<() => void>(),
    onLevelProbe: later.push<LevelProbeSample>(),
  },
  dictation: {
    start: later.request(),
    stop: later.request<() => void>(),
    cancel: later.request<() => void>(),
    onTranscript: later.push(),
    onLevel: later.push(),
    onDiagnostics: later.push(),
    onError: later.push(),
    onStopped: later.push(),
  },
  permissions: {
    getMicrophone: later.request(),
    requestMicrophone: later.request(),
    openMicrophoneSettings: later.request<() => boolean>(),
    openSystemAudioSettings: later.request<() => boolean>(),
    openScreenRecordingSettings: later.request<() => boolean>(),
    openFullDiskAccessSettings: later.request<() => boolean>(),
    getCalendar: later.request(),
    requestCalendar: later.request(),
    disconnectCalendar: later.request<() => void>(),
    watchNotifications: later.request(),
    unwatchNotifications: later.request<() => void>(),
    onNotificationsChanged: later.push(),
    changeNotifications: later.request(),
    getOnboarding: later.request(),
    watchOnboarding: later.request(),
    unwatchOnboarding: later.request<() => void>(),
    onOnboardingChanged: later.push(),
    startGuide: later.request(),
    stopGuide: later.request<() => void>(),
    onGuideEvent: later.push(),
    updateCards: later.request(),
    clearCards: later.request<() => void>(),
    onCardEvent: later.push(),
  },
  chat: {
    createSession: later.request(),
    renameSession: later.request(),
    deleteSession: later.request(),
    markSessionRead: later.request(),
    subscribeList: later.request(),
    unsubscribeList: later.request<Unsubscribe>('subscriptionId'),
    onListEvent: later.push(),
    loadMore: later.request(),
    subscribeSession: later.request(),
    unsubscribeSession: later.request<Unsubscribe>('subscriptionId'),
    onSessionEvent: later.push(),
    /** Loads older messages of a chat. */
    loadGap: later.request(),
    sendMessage: later.request(),
    interruptSend: later.request(),
  },
  timeline: {
    subscribe: later.request(),
    unsubscribe: later.request<Unsubscribe>('subscriptionId'),
    onEvent: later.push(),
    loadOlder: later.request(),
    createCapture: later.request(),
    uploadCapture: later.request(),
    fetchCaptureList: later.request(),
    fetchRows: later.request(),
  },
  recap: {
    resolveListeningChat: later.request(),
    fetchList: later.request(),
    recapNow: later.request(),
    fetchRoutineList: later.request(),
    fetchRoutineStarters: later.request(),
    fetchRoutineResults: later.request(),
    readForEdit: later.request(),
    edit: later.request(),
  },
  routine: {
    list: request<() => BridgeResult<{ list: ListRoutinesResponse }>>(),
    fetchLibrary: later.request(),
    /** Repeat a request whose outcome is unknown with the same `enableRequestId`: it makes one routine only. */
    enableTemplate:
      request<(request: { templateId: string; enableRequestId: string }) => BridgeResult<{ routineId: string; status: string }>>(),
    updateStatus: request<(request: { id: string; status: RoutineStatusChange }) => BridgeResult<{ routine: RoutineEntry }>>(),
    updateSettings: later.request(),
    updateGoal: later.request(),
    fetchDetail: later.request(),
    fetchDetailV2: later.request(),
    markViewed: later.request('registrationId', 'watermark'),
    fetchArtifacts: later.request(),
    fetchNote: later.request(),
    updateNote: later.request(),
  },
  onboarding: {
    fetchState: later.request(),
    start: later.request(),
    saveOpening: later.request(),
    extractName: later.request(),
    submitName: later.request(),
    fetchProfileOptions: later.request(),
    submitFocus: later.request(),
    confirmRoutines: later.request(),
    finish: later.request(),
    subscribeRoutines: later.request('session', 'subscriptionId'),
    /** Sends the bare text, unlike the other streams. */
    unsubscribeRoutines: later.request(),
    onRecommendation: later.push(),
  },
  connector: {
    refresh: later.request(),
    listBundles: later.request(),
    get: later.request(),
    getBundle: later.request(),
    fetchCard: later.request(),
    startOAuth: later.request(),
    startNative: later.request(),
    connect: later.request('name', 'apiKey'),
    disconnect: later.request(),
    subscribe: later.request(),
    unsubscribe: later.request(),
    onSnapshot: later.push(),
  },
  resource: {
    upload: later.request(),
    download: later.request(),
    exportPdf: later.request(),
    previewHtml: later.request(),
    readBytes: later.request(),
    screenshot: later.request(),
    detail: later.request(),
    delete: later.request(),
    versions: later.request(),
    activateVersion: later.request(),
    editStart: later.request(),
    updateContent: later.request(),
    editCommit: later.request(),
    editDiscard: later.request(),
    createShare: later.request(),
  },
  memoryFile: {
    list: later.request(),
    detail: later.request(),
    artifactVersions: later.request(),
    delete: later.request(),
  },
  dictionary: {
    exportCsv: later.request(),
    correctText: later.request(),
  },
  externalAgent: {
    listMcpKeys: later.request(),
    listMcpAccessHistory: later.request(),
    createMcpKey: later.request(),
    revokeMcpKey: later.request(),
    listConnectOptions: later.request(),
    listConnections: later.request(),
    endConnection: later.request(),
    createConnectCode: later.request(),
    lookupAgentCode: later.request(),
    connectAgentCode: later.request(),
    disconnectAllAgents: later.request(),
    getAgentSignIn: later.request(),
    decideAgentSignIn: later.request('handoff', 'approve'),
  },
  /** The one namespace whose requests reject instead of answering failure records. */
  memoryImport: {
    getOptions: later.request(),
    prepareAgent: later.request(),
    discardAgentDraft: later.request(),
    cancel: later.request(),
    startAgent: later.request(),
    getPasteConfig: later.request(),
    submitPaste: later.request('batchId', 'content'),
    getSnapshot: later.request(),
    onChanged: later.push(),
  },
} satisfies Readonly<Record<string, Readonly<Record<string, Row>>>>;

export type Contract = typeof contract;
type Namespace = keyof Contract;

/** The names within one namespace of the rows with one of the marks. */
type NamesOf<N extends Namespace, M extends Mark> = {
  [Name in keyof Contract[N]]: Contract[N][Name] extends { readonly mark: M } ? Name : never;
}[keyof Contract[N]];

type OfferedNamespace = { [N in Namespace]: NamesOf<N, 'offered'> extends never ? never : N }[Namespace];

type PageNamespace<N extends Namespace> = { readonly [Name in NamesOf<N, 'offered'>]: PageMethod<Contract[N][Name]> } & {
  readonly [Name in NamesOf<N, 'later'>]?: PageMethod<Contract[N][Name]>;
};

/** The methods of `window.zelu`. Those that come later are optional, so that pages can be written before their handlers. */
export type ZeluMethods = { readonly [N in OfferedNamespace]: PageNamespace<N> } & {
  readonly [N in Exclude<Namespace, OfferedNamespace>]?: PageNamespace<N>;
};

/** The channels of all rows of one kind that the main process serves. */
export type Channel<Kind extends Row['kind']> = {
  [N in Namespace]: {
    [Name in keyof Contract[N] & string]: Contract[N][Name] extends { readonly kind: Kind; readonly mark: 'offered' | 'internal' }
      ? `${N}.${Name}`
      : never;
  }[keyof Contract[N] & string];
}[Namespace];

export type RowOf<C extends string> = C extends `${infer N extends Namespace}.${infer Name}`
  ? Name extends keyof Contract[N]
    ? Contract[N][Name]
    : never
  : never;
