import { memo, type ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import { WorkspaceChatRuntimeBoundary } from '../../chat/runtime/workspace-runtimes.tsx';
import { loadMarkdownRenderer } from '../../content/markdown/markdown.tsx';
import { usePresence } from '../../ui/transitions/presence.ts';
import { onDemand } from '../../workspace/page-state/on-demand.tsx';
import type { WorkspaceSidePanelDescriptor } from '../../workspace/side-panel.tsx';
import { askScopeKey } from '../history/chat-scopes.ts';
import type { AskZeluPanelProps } from './ask-zelu-panel.tsx';

/** Drawn again only when its own properties change, unlike the shell around it. */
const AskZeluPanel = memo(
  onDemand(async () => {
    const [{ AskZeluPanel }] = await Promise.all([import('./ask-zelu-panel.tsx'), loadMarkdownRenderer()]);
    return AskZeluPanel;
  }),
);
const HomeChatPopover = memo(
  onDemand(async () => {
    const [{ HomeChatPopover }] = await Promise.all([import('./home-chat-popover.tsx'), loadMarkdownRenderer()]);
    return HomeChatPopover;
  }),
);

export interface AskPanelRequest extends Pick<AskZeluPanelProps, 'target' | 'onSessionBound' | 'onClose'> {
  readonly open: boolean;
  /** Names the panel. A new key makes a new panel with a new conversation. Null before the panel was first opened. */
  readonly panelKey: string | null;
  /** The listening page lies over the workspace. The popover would lie unseen below it, and take its keys. */
  readonly isCovered: boolean;
}

interface AskPanelPlacement {
  readonly descriptor: WorkspaceSidePanelDescriptor | null;
  /** What stands in the column beside the page. */
  readonly sidePanel: ReactNode;
  readonly popover: ReactNode;
}

/** Where the ask panel stands: beside the page, above an item of the home page, or nowhere, as on the chat page. */
export function useAskPanelPlacement(
  request: AskPanelRequest,
  isOnChatPage: boolean,
  { onOpenRoute, onOpenOutput }: Pick<AskZeluPanelProps, 'onOpenRoute' | 'onOpenOutput'>,
): AskPanelPlacement {
  const { t } = useTranslation();
  const { open, panelKey, isCovered, ...panel } = request;
  const isFromHome = panel.target?.home !== undefined;
  const isOpen = open && !isOnChatPage;
  const isBeside = isOpen && !isFromHome;
  const { mounted, state, onTransitionEnd } = usePresence(isBeside, 'sidebar');

  const inConversation = (content: ReactNode) =>
    panelKey !== null && (
      <WorkspaceChatRuntimeBoundary key={panelKey} runtimeKey={askScopeKey(panelKey)}>
        {content}
      </WorkspaceChatRuntimeBoundary>
    );
  return {
    descriptor: isBeside
      ? {
          id: 'ask-zelu',
          state: mounted ? state : 'closed',
          resizeLabel: t('chat.askPanel.resize'),
          onCloseOnOverlay: panel.onClose,
          onTransitionEnd,
        }
      : null,
    sidePanel:
      mounted &&
      !isOnChatPage &&
      !isFromHome &&
      inConversation(<AskZeluPanel {...panel} state={state} onOpenRoute={onOpenRoute} onOpenOutput={onOpenOutput} />),
    popover: isOpen && isFromHome && !isCovered && inConversation(<HomeChatPopover {...panel} state="visible" onOpenRoute={onOpenRoute} />),
  };
}
