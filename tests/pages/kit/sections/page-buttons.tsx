import Archive from 'lucide-react/icons/archive';
import Mic from 'lucide-react/icons/mic';
import PanelRight from 'lucide-react/icons/panel-right';
import Share from 'lucide-react/icons/share';
import { useState } from 'react';
import { IconButton } from '../../../../renderer/ui/controls/icon-button.tsx';
import { iconStroke } from '../../../../renderer/ui/controls/icon-stroke.ts';
import { PageActionButton } from '../../../../renderer/ui/controls/page-action-button.tsx';
import { PanelToggleButton } from '../../../../renderer/ui/controls/panel-toggle-button.tsx';
import { ToolbarButton } from '../../../../renderer/ui/controls/toolbar-button.tsx';
import { Tooltip } from '../../../../renderer/ui/controls/tooltip.tsx';
import { Row } from '../row.tsx';

/** The first has room for all of it. */
const TITLES = ['Ferries', 'Ferries to the islands in autumn', 'Harbour dues since the new pier'];

export function PageButtons() {
  const [open, setOpen] = useState(false);
  const [listening, setListening] = useState(false);
  return (
    <>
      <Row label="Toolbar">
        <ToolbarButton icon={Share}>Share</ToolbarButton>
        <ToolbarButton icon={Archive} aria-pressed>
          Archive
        </ToolbarButton>
        <ToolbarButton icon={Archive} disabled>
          Archive
        </ToolbarButton>
        <IconButton label="Share" variant="ghost" size="sm" data-toolbar="true">
          <Share {...iconStroke(16)} aria-hidden />
        </IconButton>
      </Row>
      <Row label="Panel toggle">
        <PanelToggleButton
          icon={<PanelRight {...iconStroke(16)} aria-hidden />}
          label="Outputs"
          open={open}
          count={3}
          activateOnMouseDown
          onToggle={() => setOpen(!open)}
        />
        <output aria-label="Panel">{open ? 'open' : 'closed'}</output>
      </Row>
      <Row label="Page actions">
        <PageActionButton>Ask Zelu</PageActionButton>
        <PageActionButton
          emphasis="primary"
          icon={<Mic {...iconStroke(16)} aria-hidden />}
          alternateLabel={listening ? 'Start listening' : 'Stop'}
          onClick={() => setListening(!listening)}
        >
          {listening ? 'Stop' : 'Start listening'}
        </PageActionButton>
        <PageActionButton disabled>Share</PageActionButton>
      </Row>
      <Row label="Hints">
        <IconButton label="Archive" className="zelu-tooltip">
          <Archive {...iconStroke(18)} aria-hidden />
          <Tooltip label="Archive" shortcut="E" />
        </IconButton>
        <IconButton label="Share" className="zelu-tooltip">
          <Share {...iconStroke(18)} aria-hidden />
          <Tooltip label="Share with the people of this meeting" topLayer />
        </IconButton>
        {TITLES.map((title) => (
          <button key={title} type="button">
            <span className="kit-title" data-tooltip={title}>
              {title}
            </span>
          </button>
        ))}
      </Row>
    </>
  );
}
