import {
  createContext,
  memo,
  type ReactNode,
  useCallback,
  useContext,
  useEffect,
  useLayoutEffect,
  useMemo,
  useRef,
  useState,
  useSyncExternalStore,
} from 'react';
import { getZeluEventHub } from '../../server/event-hub.ts';
import { useLatest } from '../../server/query-state.ts';
import { onAccountChange } from '../../store.ts';
import { useChatList } from '../chat-list.ts';
import { type ChatList, type ChatSidebar, ChatSidebarContext } from '../chat-sidebar.ts';
import { ChatValue } from '../chat-value.ts';
import type { ComposerAttachment } from '../composer/attachment-files.ts';
import { toPersistedAttachments } from '../composer/composer-attachments.ts';
import type { ComposerSnapshot, PendingDraft } from '../composer/composer-model.ts';
import {
  clearStoredDrafts,
  type DraftOwner,
  ownsStoredFiles,
  persistChatDraft,
  restoreChatDraft,
  setOwnerOfStoredFiles,
} from '../composer/stored-drafts.ts';
import { ChatRuntime, ChatRuntimeContext } from './chat-runtime.ts';
import { ChatRuntimeProvider } from './chat-runtime-provider.tsx';
import { ChatStore, type ChatTarget } from './chat-store.ts';
import type { PendingMessage } from './send-queue.ts';
import { useChatSelection } from './use-chat-runtime.ts';

/**
 * The workspace's conversations. They live outside the screens, whose effects stop while they are hidden: so a chat keeps
 * its stream, its files and its waiting messages while the user looks at something else.
 */

export interface WorkspaceScope {
  readonly key: string;
  readonly target: ChatTarget | null;
}

export interface BoundSession {
  readonly chatId: number;
  readonly chatType: string;
}

/** What a closed page leaves of an unsent message. */
interface SessionDraft {
  readonly draft: string;
  readonly attachments: readonly ComposerAttachment[];
}

export const sessionDraftKey = (accountId: string, chat: DraftOwner): string => `${accountId}:${chat}`;

interface Conversation {
  /** The key of its first page. */
  readonly id: string;
  readonly scope: WorkspaceScope;
  readonly runtime: ChatRuntime;
}

const isPage = ({ key }: WorkspaceScope) => key.startsWith('page:');
const isIn = ({ runtime }: Conversation, { target }: WorkspaceScope) =>
  target?.kind === 'session' && runtime.getControls().selectedChatId === target.session.chatId;
const ownerOf = ({ target }: WorkspaceScope): DraftOwner => (target?.kind === 'session' ? target.session.chatId : 'new');

onAccountChange(clearStoredDrafts);

const WorkspaceChatRuntimes = createContext<ReadonlyMap<string, ChatRuntime>>(new Map());
const WorkspaceChatRuntimeLeases = createContext<(key: string) => () => void>(() => () => {});

export interface WorkspaceChatRuntimeProviderProps {
  accountId: string | null;
  scopes: readonly WorkspaceScope[];
  activeScopeKey: string;
  /** Where drafts from elsewhere go. */
  draftScopeKey?: string;
  pendingMessage?: PendingMessage;
  pendingDraft?: PendingDraft;
  /** A conversation has got its chat. */
  onSessionBound: (scopeKey: string, session: BoundSession) => void;
  /** Counts the successful runs of all conversations. */
  onMainRunSucceeded?: (count: number) => void;
  children: ReactNode;
}

/** Each account has conversations of its own. */
export function WorkspaceChatRuntimeProvider(props: WorkspaceChatRuntimeProviderProps) {
  return <WorkspaceChatRuntimeOwner key={props.accountId ?? 'signed-out'} {...props} />;
}

function WorkspaceChatRuntimeOwner({
  accountId,
  scopes,
  activeScopeKey,
  draftScopeKey = activeScopeKey,
  pendingMessage,
  pendingDraft,
  onSessionBound,
  onMainRunSucceeded,
  children,
}: WorkspaceChatRuntimeProviderProps) {
  const chatList = useChatList(accountId);
  const [drafts] = useState(() => new Map<string, SessionDraft>());
  const [leases, setLeases] = useState<ReadonlyMap<string, number>>(new Map());
  const [busyKeys, setBusyKeys] = useState<ReadonlySet<string>>(new Set());
  const successes = useRef(0);

  const [registry, setRegistry] = useState<readonly Conversation[]>([]);
  const [next, isCurrent] = nextRegistry();
  if (!isCurrent) setRegistry(next);
  const runtimes = useMemo(() => new Map(registry.map(({ scope, runtime }) => [scope.key, runtime])), [registry]);

  function nextRegistry(): [readonly Conversation[], boolean] {
    const left = registry.filter(({ scope }) => !scopes.some(({ key }) => key === scope.key));
    // A conversation that isn't asked for any more may still be looked at, or at work. The next page of its chat goes on with it.
    const working = left.filter(({ scope: { key } }) => !leases.has(key) && busyKeys.has(key));
    const asked = scopes.map((scope) => {
      const own = registry.find((each) => each.scope.key === scope.key) ?? working.find((each) => isPage(scope) && isIn(each, scope));
      if (own?.scope === scope) return own;
      return own ? { ...own, scope } : { id: scope.key, scope, runtime: createRuntime(scope, accountId, drafts) };
    });
    const needed = left.filter(({ id, scope: { key } }) => (leases.has(key) || busyKeys.has(key)) && !asked.some((each) => each.id === id));
    const next = [...asked, ...needed];
    return [next, next.length === registry.length && next.every((each, index) => each === registry[index])];
  }

  const messageIntent = useScopedIntent(pendingMessage, activeScopeKey);
  const draftIntent = useScopedIntent(pendingDraft, draftScopeKey);

  const retainScope = useCallback((key: string) => {
    const add = (change: number) =>
      setLeases((counts) => {
        const count = (counts.get(key) ?? 0) + change;
        const others = [...counts].filter(([other]) => other !== key);
        return new Map(count > 0 ? [...others, [key, count]] : others);
      });
    add(1);
    return () => add(-1);
  }, []);
  const onRetentionChange = useCallback((key: string, isBusy: boolean) => {
    setBusyKeys((keys) => {
      if (keys.has(key) === isBusy) return keys;
      return new Set(isBusy ? [...keys, key] : [...keys].filter((other) => other !== key));
    });
  }, []);
  const latest = useLatest({ onSessionBound, onMainRunSucceeded });
  const onBound = useCallback((key: string, session: BoundSession) => latest.current.onSessionBound(key, session), [latest]);
  const onSucceeded = useCallback(
    (increase: number) => {
      successes.current += increase;
      latest.current.onMainRunSucceeded?.(successes.current);
    },
    [latest],
  );

  const activeRuntime = runtimes.get(activeScopeKey) ?? runtimes.get('shell');
  return (
    <WorkspaceChatRuntimes value={runtimes}>
      <WorkspaceChatRuntimeLeases value={retainScope}>
        {registry.map(({ id, scope, runtime }) => (
          <WorkspaceChatRuntimeHost
            key={id}
            scope={scope}
            accountId={accountId}
            runtime={runtime}
            drafts={drafts}
            chatList={chatList}
            persistsFiles={scope.key === activeScopeKey && isPage(scope)}
            pendingMessage={messageIntent?.key === scope.key ? messageIntent.value : undefined}
            pendingDraft={draftIntent?.key === scope.key ? draftIntent.value : undefined}
            onSessionBound={onBound}
            onSucceeded={onSucceeded}
            onRetentionChange={onRetentionChange}
          />
        ))}
        {activeRuntime && (
          <ChatRuntimeContext value={activeRuntime}>
            <ChatSidebarProvider runtime={activeRuntime} chatList={chatList}>
              {children}
            </ChatSidebarProvider>
          </ChatRuntimeContext>
        )}
      </WorkspaceChatRuntimeLeases>
    </WorkspaceChatRuntimes>
  );
}

function ChatSidebarProvider({ runtime, chatList, children }: { runtime: ChatRuntime; chatList: ChatList; children: ReactNode }) {
  const { selectedChatId } = useSyncExternalStore(runtime.store.subscribe, runtime.getControls);
  const [sidebar] = useState(() => new ChatValue<ChatSidebar>({ selectedChatId, chatList }));
  useLayoutEffect(() => sidebar.set({ selectedChatId, chatList }), [sidebar, selectedChatId, chatList]);
  return <ChatSidebarContext value={sidebar}>{children}</ChatSidebarContext>;
}

/** Chat pages begin with what was left unsent in their chat, in this window or before the last reload. */
function createRuntime(scope: WorkspaceScope, accountId: string | null, drafts: ReadonlyMap<string, SessionDraft>): ChatRuntime {
  const owner = ownerOf(scope);
  const restores = isPage(scope) && accountId !== null;
  const left = restores ? drafts.get(sessionDraftKey(accountId, owner)) : undefined;
  const restoreDrafts = restores && !left && ownsStoredFiles(accountId, owner);
  const attachments = left && toPersistedAttachments(left.attachments);
  const store = new ChatStore(getZeluEventHub(), { persistDrafts: false, restoreDrafts, ...(attachments && { attachments }) });
  const runtime = new ChatRuntime(store, accountId, false);
  if (restores) runtime.composer.value.getSnapshot().setDraft(left?.draft ?? restoreChatDraft(accountId, owner));
  return runtime;
}

/** The last intent, bound to the conversation that was in front when it came. */
export function useScopedIntent<T extends { readonly nonce: number }>(value: T | undefined, key: string) {
  const [binding, setBinding] = useState(value && { key, value });
  if (!value || value.nonce === binding?.value.nonce) return binding;
  const next = { key, value };
  setBinding(next);
  return next;
}

const queueHasPending = ({ hasPendingMessages }: { hasPendingMessages: boolean }) => hasPendingMessages;
const composerDraft = ({ draft }: ComposerSnapshot) => draft;

interface HostProps {
  scope: WorkspaceScope;
  accountId: string | null;
  runtime: ChatRuntime;
  drafts: Map<string, SessionDraft>;
  chatList: ChatList;
  persistsFiles: boolean;
  pendingMessage: PendingMessage | undefined;
  pendingDraft: PendingDraft | undefined;
  onSessionBound: (key: string, session: BoundSession) => void;
  onSucceeded: (increase: number) => void;
  onRetentionChange: (key: string, isBusy: boolean) => void;
}

/** Runs one conversation and tells the workspace about it. It draws nothing. */
const WorkspaceChatRuntimeHost = memo(
  ({
    scope,
    accountId,
    runtime,
    drafts,
    chatList,
    persistsFiles,
    pendingMessage,
    pendingDraft,
    onSessionBound,
    onSucceeded,
    onRetentionChange,
  }: HostProps) => {
    const { key } = scope;
    const { store } = runtime;
    const chat = useSyncExternalStore(store.subscribe, runtime.getControls);
    const { selectedChatId, attachments, mainRunSuccessNonce } = chat;
    const hasQueued = useChatSelection(runtime.queue.value, queueHasPending) || runtime.queue.hasUnconsumed(pendingMessage);
    const draft = useChatSelection(runtime.composer.value, composerDraft);

    const isBusy = hasQueued || chat.creatingSession || chat.uploading || chat.submittingMessage;
    useLayoutEffect(() => {
      onRetentionChange(key, isBusy);
      return () => onRetentionChange(key, false);
    }, [onRetentionChange, key, isBusy]);

    const counted = useRef(0);
    useLayoutEffect(() => {
      if (mainRunSuccessNonce > counted.current) onSucceeded(mainRunSuccessNonce - counted.current);
      counted.current = mainRunSuccessNonce;
    }, [mainRunSuccessNonce, onSucceeded]);

    // A file alone creates a chat that no list shows yet: what is unsent still belongs to a new one.
    const chatId = chat.freshSession ? null : selectedChatId;
    useUnsentMessage({ scope, accountId, store, drafts, persistsFiles, chatId, draft, attachments });

    const [target] = useState(scope.target);
    useLayoutEffect(() => {
      if (selectedChatId !== null) onSessionBound(key, { chatId: selectedChatId, chatType: chatTypeOf(target) });
    }, [onSessionBound, key, selectedChatId, target]);

    // For a new conversation the shell has opened a new page already.
    const message = useMemo(() => pendingMessage && { ...pendingMessage, newSession: false }, [pendingMessage]);
    return (
      <ChatRuntimeProvider
        accountId={accountId}
        store={store}
        runtime={runtime}
        initialTarget={target}
        persistDraft={false}
        sharedChatList={chatList}
        {...(message && { pendingMessage: message })}
        {...(pendingDraft && { pendingDraft })}
      />
    );
  },
);

const chatTypeOf = (target: ChatTarget | null): string =>
  target?.kind === 'session' ? target.session.chatType : (target?.request.chatType ?? 'main_chat');

interface UnsentMessage extends SessionDraft, Pick<HostProps, 'scope' | 'accountId' | 'drafts' | 'persistsFiles'> {
  store: ChatStore;
  /** Null keeps it where it was. */
  chatId: number | null;
}

/** Keeps what isn't sent yet under its chat: for a page that opens the chat again, and for the next start. */
function useUnsentMessage({ scope, accountId, store, drafts, persistsFiles, chatId, draft, attachments }: UnsentMessage): void {
  const keeps = isPage(scope) && accountId !== null;
  const lastOwner = useRef(ownerOf(scope));
  const owner = chatId ?? lastOwner.current;

  useLayoutEffect(() => {
    if (!keeps) return;
    const keep = (chat: DraftOwner, text: string, files: readonly ComposerAttachment[]) => {
      const key = sessionDraftKey(accountId, chat);
      if (text || files.length > 0) drafts.set(key, { draft: text, attachments: files });
      else drafts.delete(key);
      persistChatDraft(accountId, chat, text);
    };
    // The new chat has begun, and what is unsent belongs to it now.
    if (lastOwner.current !== owner) keep(lastOwner.current, '', []);
    lastOwner.current = owner;
    keep(owner, draft, attachments);
  }, [keeps, accountId, drafts, owner, draft, attachments]);

  useEffect(() => {
    if (!keeps || !persistsFiles || (attachments.length === 0 && !ownsStoredFiles(accountId, owner))) return;
    setOwnerOfStoredFiles(accountId, owner);
    store.persistComposerAttachments();
  }, [keeps, persistsFiles, accountId, store, owner, attachments]);
}

/** Shows its children in the conversation of the given key, and nothing while there is none. */
export function WorkspaceChatRuntimeBoundary({ runtimeKey, children }: { runtimeKey: string; children: ReactNode }) {
  const runtime = useContext(WorkspaceChatRuntimes).get(runtimeKey);
  return runtime ? <ChatRuntimeContext value={runtime}>{children}</ChatRuntimeContext> : null;
}

/** Keeps the conversation for as long as a screen shows it, also one that is on its way out. */
export function WorkspaceChatRuntimeLease({ runtimeKey, children }: { runtimeKey: string; children: ReactNode }) {
  const retainScope = useContext(WorkspaceChatRuntimeLeases);
  useLayoutEffect(() => retainScope(runtimeKey), [retainScope, runtimeKey]);
  return children;
}
