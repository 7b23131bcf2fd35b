import { useState } from 'react';
import { UiSwitch } from '../../../../renderer/glass/switch/ui-switch.tsx';
import { useSwitchColors } from '../../../../renderer/glass/switch/use-switch-colors.ts';
import { Switch } from '../../../../renderer/ui/controls/switch.tsx';
import { Row } from '../row.tsx';

/** The drawn switch above the one of the style sheet, whatever this computer would show. */
export function GlassSwitches() {
  const [checked, setChecked] = useState(false);
  const [saving, setSaving] = useState(false);
  const colors = useSwitchColors();
  if (!colors) return null;
  const look = { colors, checked, onChange: setChecked };
  const refuse = async () => {
    setSaving(true);
    await new Promise((resolve) => setTimeout(resolve, 500));
    setSaving(false);
  };
  return (
    <>
      <Row label="Drawn">
        <UiSwitch {...look} label="Drawn" />
        <UiSwitch {...look} label="Drawn, the other" checked={!checked} onChange={(on) => setChecked(!on)} />
        <UiSwitch {...look} label="Drawn, disabled" disabled />
        <UiSwitch {...look} label="Drawn, disabled, the other" checked={!checked} disabled />
        <UiSwitch {...look} label="Drawn, refused" saving={saving} onChange={refuse} />
        <UiSwitch {...look} label="Drawn, deferred" deferChange />
      </Row>
      <Row label="With a caption">
        <UiSwitch {...look} label="Leading" caption="Leading" />
        <UiSwitch {...look} label="Trailing" caption="Trailing" captionSide="trailing" />
        <UiSwitch {...look} label="Trailing, disabled" caption="Disabled" captionSide="trailing" disabled />
      </Row>
      <Row label="Large">
        <UiSwitch {...look} label="Large" width={126} height={56} caption="Large" captionSide="trailing" />
      </Row>
      <Row label="Of the style sheet">
        <Switch label="Style sheet" checked={checked} onChange={setChecked} />
        <Switch label="Style sheet, the other" checked={!checked} onChange={(on) => setChecked(!on)} />
        <Switch label="Style sheet, disabled" checked={checked} disabled onChange={setChecked} />
        <Switch label="Style sheet, disabled, the other" checked={!checked} disabled onChange={setChecked} />
      </Row>
    </>
  );
}
