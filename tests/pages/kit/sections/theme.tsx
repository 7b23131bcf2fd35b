import { useEffect, useState } from 'react';
import type { ThemePreference } from '../../../../common/theme.ts';
import { Input } from '../../../../renderer/ui/controls/field.tsx';
import { SegmentedControl } from '../../../../renderer/ui/controls/segmented-control.tsx';
import { Row } from '../row.tsx';

const THEMES = [
  { value: 'light', label: 'Light' },
  { value: 'dark', label: 'Dark' },
  { value: 'system', label: 'System' },
] as const;

export function Theme() {
  const [theme, setTheme] = useState<ThemePreference>();
  const appearance = window.zelu?.appearance;
  useEffect(() => {
    void appearance?.getTheme().then(setTheme);
    return appearance?.onChanged(setTheme);
  }, [appearance]);
  return (
    <Row label="For all windows">
      <SegmentedControl
        label="Theme"
        value={theme}
        options={THEMES}
        onChange={(choice) => void appearance?.setTheme(choice).then(setTheme)}
      />
      <Input type="date" aria-label="Native field" className="kit-field" />
    </Row>
  );
}
