import { useMemo, useState } from 'react';
import { Button } from '../../../renderer/ui/controls/button.tsx';
import { DEEP_LINK_ATTRIBUTE } from '../../../renderer/ui/links/open-link.ts';
import { PageHeader } from '../../../renderer/ui/surfaces/page-header.tsx';
import { usePresence } from '../../../renderer/ui/transitions/presence.ts';
import { WorkspaceSidePanel } from '../../../renderer/workspace/side-panel.tsx';

/** A page with a side panel, and with a link to a task in its text. */
export function ChatWithPanel() {
  const [open, setOpen] = useState(false);
  const { mounted, state, onTransitionEnd } = usePresence(open, 'sidebar');
  const descriptor = useMemo(
    () => ({ id: 'details', state, resizeLabel: 'Resize details', onCloseOnOverlay: () => setOpen(false), onTransitionEnd }),
    [state, onTransitionEnd],
  );
  return (
    <div className="workspace-page" data-drawn={performance.now()}>
      <PageHeader title="Chat" />
      <p>
        The budget is part of{' '}
        <a href="zelu://task/t1" {...{ [DEEP_LINK_ATTRIBUTE]: true }}>
          the first task
        </a>
        .
      </p>
      <Button onClick={() => setOpen(!open)}>Details</Button>
      {mounted && (
        <WorkspaceSidePanel descriptor={descriptor}>
          <div className="workspace-panel">Details of the chat</div>
        </WorkspaceSidePanel>
      )}
    </div>
  );
}
