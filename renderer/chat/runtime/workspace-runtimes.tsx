import {
  createContext,
  memo,
  type ReactNode,
  useCallback,
  useContext,
  useId,
  useLayoutEffect,
  useMemo,
  useRef,
  useState,
  useSyncExternalStore,
} from 'react';
import { getZeluEventHub } from '../../server/event-hub.ts';
import { useLatest } from '../../use-latest.ts';
import type { PendingDraft } from '../../workspace/ask-zelu.ts';
import { useChatList } from '../chat-list.ts';
import { type ChatList, type ChatSidebar, ChatSidebarContext } from '../chat-sidebar.ts';
import { ChatValue, shallowEqual } from '../chat-value.ts';
import type { ComposerChoice, ComposerSnapshot } from '../composer/composer-model.ts';
import type { DraftOwner } from '../composer/stored-drafts.ts';
import { withNextText } from '../composer/use-leaving-message.ts';
import { ChatRuntime, ChatRuntimeContext } from './chat-runtime.ts';
import { ChatRuntimeProvider } from './chat-runtime-provider.tsx';
import { ChatStore, type ChatTarget } from './chat-store.ts';
import type { PendingMessage } from './send-queue.ts';
import { leftMessage, type UnsentMessages, useUnsentMessage } from './unsent-message.ts';
import { useChatSelection } from './use-chat-runtime.ts';

/**
 * The workspace's conversations. They live outside the screens, whose effects stop while they are hidden: so a chat keeps
 * its stream, its files and its waiting messages while the user looks at something else.
 */

export interface WorkspaceScope {
  readonly key: string;
  readonly target: ChatTarget | null;
  /** Names the draft of a conversation that has no chat yet. New chat pages share one draft, and leave this out. */
  readonly place?: string;
}

export interface BoundSession {
  readonly chatId: number;
  readonly chatType: string;
}

interface Conversation {
  readonly id: string;
  readonly scope: WorkspaceScope;
  readonly runtime: ChatRuntime;
}

/** The shell's own conversation sends what other parts of the page hand to it, and has no composer. */
const hasComposer = ({ key }: WorkspaceScope) => key !== 'shell';
const isIn = ({ runtime }: Conversation, { target }: WorkspaceScope) =>
  target?.kind === 'session' && runtime.getControls().selectedChatId === target.session.chatId;
function ownerOf({ target, place }: WorkspaceScope): DraftOwner {
  if (target?.kind === 'session') return target.session.chatId;
  return place === undefined ? 'new' : `new:${place}`;
}

const WorkspaceChatRuntimes = createContext<ReadonlyMap<string, ChatRuntime>>(new Map());
const WorkspaceChatRuntimeLeases = createContext<(key: string) => () => void>(() => () => {});
const IndependentScopes = createContext<(scope: WorkspaceScope) => () => void>(() => () => {});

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
  scopes: workspaceScopes,
  activeScopeKey,
  draftScopeKey = activeScopeKey,
  pendingMessage,
  pendingDraft,
  onSessionBound,
  onMainRunSucceeded,
  children,
}: WorkspaceChatRuntimeProviderProps) {
  const chatList = useChatList(accountId);
  const [unsent] = useState<UnsentMessages>(() => new Map());
  const [independentScopes, setIndependentScopes] = useState<readonly WorkspaceScope[]>([]);
  const scopes = [...workspaceScopes, ...independentScopes];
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
      const own = registry.find((each) => each.scope.key === scope.key) ?? working.find((each) => isIn(each, scope));
      if (own?.scope === scope) return own;
      return own ? { ...own, scope } : { id: crypto.randomUUID(), scope, runtime: createRuntime(scope, accountId, unsent) };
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
  const addScope = useCallback((scope: WorkspaceScope) => {
    setIndependentScopes((scopes) => [...scopes, scope]);
    return () => setIndependentScopes((scopes) => scopes.filter((each) => each !== scope));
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
            unsent={unsent}
            chatList={chatList}
            isInFront={scope.key === draftScopeKey}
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
              <IndependentScopes value={addScope}>{children}</IndependentScopes>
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

/** A conversation begins with what was left unsent in its chat. */
function createRuntime(scope: WorkspaceScope, accountId: string | null, unsent: UnsentMessages): ChatRuntime {
  const left = accountId !== null && hasComposer(scope) ? leftMessage(accountId, ownerOf(scope), unsent) : undefined;
  const attachments = left?.attachments ?? [];
  const runtime = new ChatRuntime(new ChatStore(getZeluEventHub(), { persistDrafts: false, attachments }), accountId, false);
  if (left) runtime.composer.showDraft(left.draft, left.choice);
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
const composerDraft = ({ leavingText, draft, nextText }: ComposerSnapshot) => withNextText(leavingText, withNextText(draft, nextText));
const composerChoice = ({ selectedSkill, selectedRoutine }: ComposerSnapshot): ComposerChoice => ({ selectedSkill, selectedRoutine });

interface HostProps {
  scope: WorkspaceScope;
  accountId: string | null;
  runtime: ChatRuntime;
  unsent: UnsentMessages;
  chatList: ChatList;
  isInFront: boolean;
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
    unsent,
    chatList,
    isInFront,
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
    const choice = useChatSelection(runtime.composer.value, composerChoice, shallowEqual);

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
    useUnsentMessage({
      accountId: hasComposer(scope) ? accountId : null,
      messages: unsent,
      runtime,
      firstOwner: ownerOf(scope),
      chatId,
      draft,
      attachments,
      choice,
      isInFront,
      // The listening page lies over whatever else is in front.
      persistsFiles: isInFront || key === 'listening',
    });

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

export interface IndependentChatRuntimeProviderProps {
  /** What the conversation begins with; null begins a new chat. Give another one another React key. */
  target: ChatTarget | null;
  children: ReactNode;
}

/** Gives a chat beside another one a conversation of its own. The workspace keeps that, so it ends its work also when the view goes. */
export function IndependentChatRuntimeProvider({ target, children }: IndependentChatRuntimeProviderProps) {
  const addScope = useContext(IndependentScopes);
  const key = `independent:${useId()}`;
  const [firstTarget] = useState(target);
  useLayoutEffect(() => addScope({ key, target: firstTarget }), [addScope, key, firstTarget]);
  return <WorkspaceChatRuntimeBoundary runtimeKey={key}>{children}</WorkspaceChatRuntimeBoundary>;
}
