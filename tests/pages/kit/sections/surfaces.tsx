import Bell from 'lucide-react/icons/bell';
import { useState } from 'react';
import { Avatar } from '../../../../renderer/ui/avatars/avatar.tsx';
import { Button } from '../../../../renderer/ui/controls/button.tsx';
import { Tag } from '../../../../renderer/ui/controls/tag.tsx';
import { Card, type CardProps } from '../../../../renderer/ui/surfaces/card.tsx';
import { InlineBanner } from '../../../../renderer/ui/surfaces/inline-banner.tsx';
import { Row } from '../row.tsx';

const LOOKS: Record<string, CardProps> = {
  Plain: {},
  Flat: { elevation: 'none' },
  Dashed: { border: 'dashed', elevation: 'none', background: 'transparent' },
  'Border in the dark only': { border: 'dark-only' },
  Tinted: { background: 'var(--zelu-tint-brand)', border: 'none', elevation: 'none', radius: 'xl' },
};

export function Surfaces() {
  const [opened, setOpened] = useState(0);
  return (
    <>
      <Row label="Cards to open">
        <div className="kit-cards">
          <Card interactive onOpen={() => setOpened(opened + 1)} openLabel="Open the meeting prep" className="kit-card">
            <p className="kit-eyebrow">Meeting prep</p>
            <h3>Design review with the Lisbon team</h3>
            <p>Three open questions from last week, two files changed since, and Ana asked for the new figures.</p>
            <div className="kit-samples">
              {['Ana', 'Joana', 'Miguel'].map((name) => (
                <Avatar key={name} size={24} name={name} />
              ))}
              <time>10:30 AM · 45 min</time>
            </div>
          </Card>
          <Card interactive onOpen={() => setOpened(opened + 1)} openLabel="Open the recap" className="kit-card">
            <p className="kit-eyebrow">Recap</p>
            <h3>Hiring sync</h3>
            <p>You agreed to send the role outline by Friday. Two candidates move on to the next round.</p>
            <div className="kit-samples">
              <Tag tone="warning">Needs you</Tag>
              <Tag tone="accent">Suggested</Tag>
              <Button size="sm">Later</Button>
            </div>
          </Card>
        </div>
        <output aria-label="Opened">Opened {opened} times</output>
      </Row>
      <Row label="Looks">
        {Object.entries(LOOKS).map(([name, look]) => (
          <Card key={name} {...look} className="kit-card">
            {name}
          </Card>
        ))}
      </Row>
      <Row label="Banner">
        <InlineBanner
          icon={Bell}
          title="Notifications are off"
          subtitle="Zelu can’t tell you when a recap is ready."
          actions={<Button size="compact">Turn on</Button>}
          className="kit-banner"
        />
      </Row>
    </>
  );
}
