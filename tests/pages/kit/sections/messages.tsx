import RotateCw from 'lucide-react/icons/rotate-cw';
import { FileDropOverlay } from '../../../../renderer/ui/messages/file-drop-overlay.tsx';
import { EmptyState, LoadFailedState } from '../../../../renderer/ui/messages/state-message.tsx';
import { notify } from '../../../../renderer/ui/notices/notify.ts';
import { RouteState } from '../../../../renderer/workspace/page-state/route-state.tsx';
import { ShareActionMenu } from '../../../../renderer/workspace/page-state/share-action-menu.tsx';
import { Row } from '../row.tsx';
import './messages.css';

export function Messages() {
  return (
    <>
      <Row label="Nothing to see, and why">
        <div className="kit-host">
          <EmptyState title="No recaps yet" text="Start listening to a meeting, and its recap will wait for you here." />
        </div>
        <div className="kit-host">
          <LoadFailedState
            title="Recaps could not be loaded"
            text="Check your connection, then try again."
            action={{ label: 'Retry', icon: RotateCw, onClick: () => notify.info('Loading again') }}
          />
        </div>
      </Row>
      <Row label="Instead of a page">
        <div className="kit-host">
          <RouteState text="Loading…" busy />
        </div>
        <div className="kit-host">
          <RouteState text="Couldn’t load your files" onRetry={() => notify.info('Loading again')} />
        </div>
        <ShareActionMenu createLink={async () => 'https://example.com/shared'} />
      </Row>
      <Row label="Files are dragged over a surface">
        <div className="kit-host">
          <FileDropOverlay label="Drop files to add them" />
        </div>
        <div className="kit-host">
          <FileDropOverlay label="Drop files to add them" appearance="hint" />
        </div>
        <div className="kit-host" data-low>
          <FileDropOverlay label="Drop files to add them to this long conversation about Lisbon" compact />
        </div>
      </Row>
    </>
  );
}
