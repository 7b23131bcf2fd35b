import Trash from 'lucide-react/icons/trash-2';
import { useState } from 'react';
import { Button } from '../../../../renderer/ui/controls/button.tsx';
import { notify } from '../../../../renderer/ui/notices/notify.ts';
import { DetailPageActions } from '../../../../renderer/ui/workspace/detail-page-actions.tsx';
import { WorkspacePanelActions, WorkspacePanelActionsHostProvider } from '../../../../renderer/ui/workspace/panel-actions.tsx';
import { Row } from '../row.tsx';
import './workspace.css';

/** A bar as the workspace draws it, with a page below that puts its actions there. */
export function Workspace() {
  const [host, setHost] = useState<Element | null>(null);
  const [isTitleHidden, setTitleHidden] = useState(false);
  const [isEditing, setEditing] = useState(false);
  return (
    <Row label="A page and the bar above it">
      <div className="kit-workspace">
        <header>
          {!isTitleHidden && <span>Hiring sync</span>}
          <div ref={setHost} />
        </header>
        <WorkspacePanelActionsHostProvider host={host} setTitleHidden={setTitleHidden}>
          {isEditing ? (
            <WorkspacePanelActions hideTitle>
              <Button size="compact" variant="primary" onClick={() => setEditing(false)}>
                Save
              </Button>
            </WorkspacePanelActions>
          ) : (
            <DetailPageActions
              edit={{ onClick: () => setEditing(true) }}
              askZelu={{ onClick: () => notify.info('Ask away') }}
              menu={[{ label: 'Delete', icon: Trash, danger: true, onClick: () => notify.info('Deleted') }]}
            />
          )}
          <p>You agreed to send the role outline by Friday.</p>
        </WorkspacePanelActionsHostProvider>
      </div>
    </Row>
  );
}
