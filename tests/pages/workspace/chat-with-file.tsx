import { useMemo, useState } from 'react';
import { Conversation } from '../../../renderer/chat/conversation.tsx';
import { useChatRuntimeView } from '../../../renderer/chat/runtime/use-chat-runtime.ts';
import { WorkspaceChatRuntimeBoundary, WorkspaceChatRuntimeLease } from '../../../renderer/chat/runtime/workspace-runtimes.tsx';
import { ChatResourcePreviewPanel } from '../../../renderer/files/annotations/chat-resource-preview-panel.tsx';
import { usePresence } from '../../../renderer/ui/transitions/presence.ts';
import { useScreenKey } from '../../../renderer/ui/transitions/screen-stack.tsx';
import type { WorkspacePageProps } from '../../../renderer/workspace/page-props.ts';
import { WorkspaceSidePanel } from '../../../renderer/workspace/side-panel.tsx';

/** A chat that opens its files beside itself, where the user can say what should become of their passages. */
export function ChatWithFile(props: WorkspacePageProps) {
  const runtimeKey = `page:${useScreenKey()}`;
  return (
    <WorkspaceChatRuntimeLease runtimeKey={runtimeKey}>
      <WorkspaceChatRuntimeBoundary runtimeKey={runtimeKey}>
        <Chat {...props} />
      </WorkspaceChatRuntimeBoundary>
    </WorkspaceChatRuntimeLease>
  );
}

function Chat({ onOpenRoute }: WorkspacePageProps) {
  const { composer, mainRunSuccessNonce } = useChatRuntimeView();
  const [file, setFile] = useState<string>();
  const [title, setTitle] = useState('File');
  const { mounted, state, onTransitionEnd } = usePresence(file !== undefined, 'sidebar');
  const descriptor = useMemo(() => ({ id: 'file', state, resizeLabel: 'Resize file', onTransitionEnd }), [state, onTransitionEnd]);
  return (
    <>
      <Conversation
        onOpenRoute={(target) => {
          if (typeof target === 'object' && target.routeId === 'resource') setFile(target.resourceId);
          else onOpenRoute(target);
        }}
      />
      {mounted && file && (
        <WorkspaceSidePanel descriptor={descriptor}>
          <ChatResourcePreviewPanel
            resourceId={file}
            previewTitle={title}
            onTitleChange={setTitle}
            onClose={() => setFile(undefined)}
            editing={{
              resourceName: title,
              contentRefreshNonce: mainRunSuccessNonce,
              annotations: composer.annotations,
              onAdd: composer.addAnnotation,
              onUpdate: composer.updateAnnotation,
              onRemove: composer.removeAnnotation,
            }}
          />
        </WorkspaceSidePanel>
      )}
    </>
  );
}
