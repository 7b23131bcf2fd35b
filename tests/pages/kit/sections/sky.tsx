import { useState } from 'react';
import { WatercolorSky } from '../../../../renderer/home/sky/watercolor-sky.tsx';
import { Row } from '../row.tsx';

const timeAt = (hour: number) => new Date(2026, 4, 6, Math.floor(hour), Math.round((hour % 1) * 60));

export function Sky() {
  const [hour, setHour] = useState(9);
  return (
    <>
      <Row label="Hour">
        <input
          type="range"
          aria-label="Hour"
          min={0}
          max={23.75}
          step={0.25}
          value={hour}
          onChange={({ target }) => setHour(target.valueAsNumber)}
        />
        {timeAt(hour).toLocaleTimeString('en-GB', { timeStyle: 'short' })}
      </Row>
      <div className="kit-sky">
        <WatercolorSky time={timeAt(hour)} />
      </div>
    </>
  );
}
