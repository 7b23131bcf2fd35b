import Search from 'lucide-react/icons/search';
import { useState } from 'react';
import { Button } from '../../../../renderer/ui/controls/button.tsx';
import { IconButton } from '../../../../renderer/ui/controls/icon-button.tsx';
import { iconStroke } from '../../../../renderer/ui/controls/icon-stroke.ts';
import { SegmentedTabs } from '../../../../renderer/ui/controls/segmented-tabs.tsx';
import { PageHeader } from '../../../../renderer/ui/surfaces/page-header.tsx';
import { useScrollEdgeFade } from '../../../../renderer/ui/surfaces/scroll-edge-fade.ts';
import { SectionHeader } from '../../../../renderer/ui/surfaces/section-header.tsx';
import { StickyFilterBar } from '../../../../renderer/ui/surfaces/sticky-filter-bar.tsx';
import { Row } from '../row.tsx';

const KINDS = ['All', 'Meetings', 'Tasks'].map((id) => ({ id, label: id }));
const ROWS = Array.from({ length: 20 }, (_, index) => `Notes of call ${index + 1}`);

function FadingList() {
  const { ref, edges, onScroll } = useScrollEdgeFade(ROWS.length);
  return (
    <div
      ref={ref}
      className="kit-list"
      data-fade-top={edges.top ? '' : undefined}
      data-fade-bottom={edges.bottom ? '' : undefined}
      onScroll={onScroll}
    >
      {ROWS.map((row) => (
        <p key={row}>{row}</p>
      ))}
    </div>
  );
}

export function Headers() {
  const [kind, setKind] = useState('All');
  const open = () => {};
  return (
    <>
      <div className="kit-header">
        <PageHeader
          title="Good morning, Mara"
          actions={
            <>
              <Button>Ask Zelu</Button>
              <Button variant="primary">Start listening</Button>
            </>
          }
        />
        <PageHeader
          title="Lisbon team"
          subtitle="12 recaps, 4 people"
          actions={
            <IconButton label="Search">
              <Search {...iconStroke(18)} aria-hidden />
            </IconButton>
          }
        />
        <SectionHeader title="Today" action={{ label: 'All meetings', icon: 'arrow', onClick: open }} />
        <SectionHeader size="md" title="Routines" subtitle="What Zelu does for you" action={{ label: 'Manage', onClick: open }} />
        <SectionHeader size="detail" title="Sources" action={{ label: 'Show', onClick: open }} />
      </div>
      <Row label="Filters that stick, and a list that fades">
        <section className="kit-scroller" aria-label="Notes">
          <StickyFilterBar>
            <SegmentedTabs label="Kinds of notes" tabs={KINDS} activeId={kind} onChange={setKind} />
          </StickyFilterBar>
          {ROWS.map((row) => (
            <p key={row}>{row}</p>
          ))}
        </section>
        <FadingList />
      </Row>
    </>
  );
}
