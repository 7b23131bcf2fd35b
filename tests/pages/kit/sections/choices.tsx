import LayoutGrid from 'lucide-react/icons/layout-grid';
import List from 'lucide-react/icons/list';
import { useState } from 'react';
import { Checkbox } from '../../../../renderer/ui/controls/checkbox.tsx';
import { iconStroke } from '../../../../renderer/ui/controls/icon-stroke.ts';
import { SegmentedControl } from '../../../../renderer/ui/controls/segmented-control.tsx';
import { SegmentedTabs } from '../../../../renderer/ui/controls/segmented-tabs.tsx';
import { Switch } from '../../../../renderer/ui/controls/switch.tsx';
import { Row } from '../row.tsx';

const PERIODS = [
  { value: 'day', label: 'Day' },
  { value: 'week', label: 'Week' },
  { value: 'month', label: 'Month' },
] as const;
const VIEWS = [
  { value: 'grid', label: 'Grid', icon: <LayoutGrid {...iconStroke(16)} aria-hidden /> },
  { value: 'list', label: 'List', icon: <List {...iconStroke(16)} aria-hidden /> },
] as const;
const TABS = [
  { id: 'all', label: 'All', count: 12 },
  { id: 'meetings', label: 'Meetings', count: 4 },
  { id: 'tasks', label: 'Tasks', count: 6 },
  { id: 'routines', label: 'Routines' },
] as const;
const MANY_TABS = ['Design', 'Hiring', 'Budget', 'Lisbon team', 'Planning', 'Research', 'Support'].map((id) => ({ id, label: id }));

export function Choices() {
  const [period, setPeriod] = useState<string>('day');
  const [view, setView] = useState<string>('grid');
  const [tab, setTab] = useState<string>('all');
  const [topic, setTopic] = useState('Design');
  const [checked, setChecked] = useState(true);
  return (
    <>
      <Row label="Segments">
        <SegmentedControl label="Period" value={period} options={PERIODS} onChange={setPeriod} />
        <SegmentedControl label="Small period" size="sm" value={period} options={PERIODS} onChange={setPeriod} />
        <SegmentedControl label="Raised period" appearance="raised" value={period} options={PERIODS} onChange={setPeriod} />
        <SegmentedControl label="View" appearance="raised" value={view} options={VIEWS} onChange={setView} />
        <SegmentedControl label="Saving" saving value={period} options={PERIODS} onChange={setPeriod} />
        <SegmentedControl label="Disabled" disabled value={period} options={PERIODS} onChange={setPeriod} />
      </Row>
      <Row label="Tabs">
        <SegmentedTabs label="Kinds" semantics="tablist" rovingFocus countAppearance="plain" tabs={TABS} activeId={tab} onChange={setTab} />
        <SegmentedTabs label="Kinds, small" size="sm" tabs={TABS} activeId={tab} dividerAfterId="all" onChange={setTab} />
      </Row>
      <Row label="Outlined and underlined">
        <SegmentedTabs label="Filters" appearance="outlined" tabs={TABS} activeId={tab} onChange={setTab} />
        <SegmentedTabs label="Sections" appearance="underline" tabs={TABS} activeId={tab} onChange={setTab} />
      </Row>
      <Row label="Scrolling">
        <div className="kit-field">
          <SegmentedTabs label="Topics" scrollable tabs={MANY_TABS} activeId={topic} onChange={setTopic} />
        </div>
      </Row>
      <Row label="Checkboxes">
        <Checkbox label="Send the outline" checked={checked} onToggle={() => setChecked(!checked)} />
        <Checkbox label="Book a room" checked={!checked} onToggle={() => setChecked(!checked)} />
        <Checkbox label="Saving" pending checked onToggle={() => {}} />
      </Row>
      <Row label="Switches">
        <Switch label="Morning briefing" checked={checked} onChange={setChecked} />
        <Switch label="Follow-ups" checked={!checked} onChange={(on) => setChecked(!on)} />
        <Switch label="Saving switch" saving checked onChange={() => {}} />
        <Switch label="Disabled switch" disabled checked={false} onChange={() => {}} />
      </Row>
    </>
  );
}
