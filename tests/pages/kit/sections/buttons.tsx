import Archive from 'lucide-react/icons/archive';
import Search from 'lucide-react/icons/search';
import Sparkles from 'lucide-react/icons/sparkles';
import { type ComponentProps, useState } from 'react';
import { Button } from '../../../../renderer/ui/controls/button.tsx';
import { CloseButton, IconButton } from '../../../../renderer/ui/controls/icon-button.tsx';
import { iconStroke } from '../../../../renderer/ui/controls/icon-stroke.ts';
import { SelectChips } from '../../../../renderer/ui/controls/select-chips.tsx';
import { Row } from '../row.tsx';

type Looks = Record<string, ComponentProps<typeof Button>>;

const TONES: Looks = {
  Save: { variant: 'primary' },
  Suggest: { tone: 'accent-soft' },
  Cancel: {},
  Continue: { variant: 'neutral' },
  Delete: { tone: 'danger' },
  Selected: { selected: true },
};
const STATES: Looks = {
  'Saving the recap': { variant: 'primary', pending: true },
  'Loading more': { pending: true },
  'Not yet': { disabled: true },
  'Not now': { variant: 'primary', disabled: true },
};

const buttons = (looks: Looks, shared: ComponentProps<typeof Button> = {}) =>
  Object.entries(looks).map(([name, look]) => (
    <Button key={name} {...shared} {...look}>
      {name}
    </Button>
  ));

export function Buttons() {
  const [chip, setChip] = useState('week');
  return (
    <>
      <Row label="Tones">{buttons(TONES)}</Row>
      <Row label="Small">{buttons(TONES, { size: 'sm' })}</Row>
      <Row label="Compact">{buttons(TONES, { size: 'compact' })}</Row>
      <Row label="Large">{buttons(TONES, { size: 'lg' })}</Row>
      <Row label="Pill and capsule">
        {buttons({ Pill: { shape: 'pill' }, Capsule: { shape: 'capsule', variant: 'primary' }, Bare: { appearance: 'bare' } })}
        <Button variant="primary">
          <Sparkles {...iconStroke(16)} aria-hidden />
          Ask Zelu
        </Button>
      </Row>
      <Row label="Running and disabled">{buttons(STATES)}</Row>
      <Row label="Chips">
        <SelectChips
          label="Period"
          value={chip}
          onChange={setChip}
          options={[
            { id: 'day', label: 'Day' },
            { id: 'week', label: 'Week' },
            { id: 'month', label: 'Month' },
          ]}
        />
      </Row>
      <Row label="Icon buttons">
        {(['lg', 'md', 'sm', 'xs'] as const).map((size) => (
          <IconButton key={size} label="Search" size={size}>
            <Search {...iconStroke(size === 'lg' ? 18 : 16)} aria-hidden />
          </IconButton>
        ))}
        <IconButton label="Search" shape="circle">
          <Search {...iconStroke(18)} aria-hidden />
        </IconButton>
        {(['lg', 'md', 'sm', 'xs'] as const).map((size) => (
          <IconButton key={size} label="Archive" variant="ghost" size={size}>
            <Archive {...iconStroke(size === 'lg' ? 18 : 16)} aria-hidden />
          </IconButton>
        ))}
        <IconButton label="Archive" variant="ghost" disabled>
          <Archive {...iconStroke(18)} aria-hidden />
        </IconButton>
        <IconButton label="Menu open" size="md" data-state="open">
          <Archive {...iconStroke(16)} aria-hidden />
        </IconButton>
        <CloseButton label="Close" />
        <CloseButton label="Close" size="sm" />
      </Row>
    </>
  );
}
