import { useState } from 'react';
import { Button } from '../../../renderer/ui/controls/button.tsx';
import { formatDateWithClock } from '../../../renderer/ui/dates.ts';

const HOURS = 7 * 3_600_000;

/** Draws as many rows with dates at once as the address asks for: `?dates=500`. */
export function ManyDates() {
  const [count] = useState(() => Number(new URLSearchParams(location.search).get('dates') ?? 0));
  const [isShown, setShown] = useState(false);
  if (count === 0) return null;
  return (
    <section aria-label="Dates">
      <Button onClick={() => setShown(true)}>Show dates</Button>
      <ul>{isShown && Array.from({ length: count }, (_, index) => <DateRow key={String(index)} time={Date.now() - index * HOURS} />)}</ul>
    </section>
  );
}

function DateRow({ time }: { time: number }) {
  return (
    <li>
      <span className="data-text">{formatDateWithClock(new Date(time), 'de-DE', { dateStyle: 'medium' })}</span>
    </li>
  );
}
