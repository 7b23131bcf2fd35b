import { useState } from 'react';
import { Button } from '../../../../renderer/ui/controls/button.tsx';
import { Input } from '../../../../renderer/ui/controls/field.tsx';
import { SkeletonStack } from '../../../../renderer/ui/surfaces/skeleton.tsx';
import { AnimatedWaveform } from '../../../../renderer/ui/transitions/animated-waveform.tsx';
import { CrossFade } from '../../../../renderer/ui/transitions/cross-fade.tsx';
import { usePresence } from '../../../../renderer/ui/transitions/presence.ts';
import { ScreenStack } from '../../../../renderer/ui/transitions/screen-stack.tsx';
import { Row } from '../row.tsx';

const PARAGRAPHS = Array.from({ length: 400 }, (_, index) => index + 1);

function Screen({ number }: { number: number }) {
  return (
    <div className="kit-screen">
      <h3>Screen {number}</h3>
      <Input aria-label={`Notes of screen ${number}`} placeholder="Notes" />
      {PARAGRAPHS.map((paragraph) => (
        <p key={paragraph}>
          Line {paragraph} of screen {number}
        </p>
      ))}
    </div>
  );
}

function Stack() {
  const [depth, setDepth] = useState(1);
  const [transition, setTransition] = useState<'push' | 'pop' | 'none'>('none');
  const go = (to: number) => {
    setTransition(to > depth ? 'push' : 'pop');
    setDepth(to);
  };
  return (
    <div className="kit-stack">
      <div className="kit-samples">
        <Button size="compact" onClick={() => go(depth + 1)}>
          Push
        </Button>
        <Button size="compact" disabled={depth === 1} onClick={() => go(depth - 1)}>
          Pop
        </Button>
      </div>
      <ScreenStack
        entries={Array.from({ length: depth }, (_, index) => ({ key: index + 1 }))}
        currentKey={depth}
        transition={transition}
        renderScreen={({ key }) => <Screen number={key} />}
      />
    </div>
  );
}

function Appearing() {
  const [open, setOpen] = useState(false);
  const { mounted, state, onTransitionEnd } = usePresence(open, 'contentSwap');
  return (
    <>
      <Button size="compact" selected={open} onClick={() => setOpen(!open)}>
        Show
      </Button>
      {mounted && (
        <span className="kit-presence" data-state={state} onTransitionEnd={onTransitionEnd}>
          Here I am
        </span>
      )}
    </>
  );
}

export function Motion() {
  const [loading, setLoading] = useState(true);
  return (
    <>
      <Row label="Screens">
        <Stack />
      </Row>
      <Row label="Cross-fade">
        <Button size="compact" onClick={() => setLoading(!loading)}>
          Swap
        </Button>
        <CrossFade phaseKey={loading ? 'loading' : 'ready'} className="kit-field">
          {loading ? <SkeletonStack lines={[80, 60]} /> : <p>Ana will check the figures with finance first.</p>}
        </CrossFade>
      </Row>
      <Row label="Presence">
        <Appearing />
      </Row>
      <Row label="Listening">
        <AnimatedWaveform />
      </Row>
    </>
  );
}
