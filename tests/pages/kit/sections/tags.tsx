import Star from 'lucide-react/icons/star';
import { useState } from 'react';
import { CountBadge } from '../../../../renderer/ui/controls/count-badge.tsx';
import { iconStroke } from '../../../../renderer/ui/controls/icon-stroke.ts';
import { Tag } from '../../../../renderer/ui/controls/tag.tsx';
import { Row } from '../row.tsx';

const TONES = { Paused: 'neutral', Suggested: 'accent', Done: 'success', 'Needs you': 'warning', Failed: 'danger' } as const;
const VIOLET = { bg: 'var(--zelu-color-violet-50)', fg: 'var(--zelu-color-violet-600)' };

export function Tags() {
  const [selected, setSelected] = useState(true);
  return (
    <>
      {(['chip', 'pill'] as const).map((shape) => (
        <Row key={shape} label={shape === 'chip' ? 'Chips' : 'Pills'}>
          {Object.entries(TONES).map(([label, tone]) => (
            <Tag key={label} tone={tone} shape={shape}>
              {label}
            </Tag>
          ))}
          <Tag tone={VIOLET} shape={shape} icon={<Star {...iconStroke(12)} aria-hidden />}>
            Custom
          </Tag>
        </Row>
      ))}
      <Row label="To press">
        <Tag interactive selected={selected} onClick={() => setSelected(!selected)}>
          Design
        </Tag>
        <Tag interactive tone="accent" selected={!selected} onClick={() => setSelected(!selected)}>
          Hiring
        </Tag>
        <Tag interactive disabled>
          Budget
        </Tag>
      </Row>
      <Row label="Counts">
        {(['neutral', 'accent', 'info'] as const).map((tone) => (
          <CountBadge key={tone} tone={tone} count={12} />
        ))}
        <CountBadge count={1234} />
        <CountBadge size="sm" count={3} />
        <CountBadge size="sm" tone="info" count={3} />
      </Row>
    </>
  );
}
