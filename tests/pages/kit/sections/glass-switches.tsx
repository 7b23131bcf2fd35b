import { useState } from 'react';
import { CssSwitch } from '../../../../renderer/glass/switch/css-switch.tsx';
import { MacUiSwitch } from '../../../../renderer/glass/switch/mac-ui-switch.tsx';
import { Row } from '../row.tsx';

/** The switch in both its forms, whatever this computer would show. */
export const GlassSwitches = () => (
  <>
    <Switches form={MacUiSwitch} name="Drawn" />
    <Switches form={CssSwitch} name="Style sheet" />
  </>
);

function Switches({ form: Form, name }: { form: typeof MacUiSwitch; name: string }) {
  const [checked, setChecked] = useState(false);
  const [saving, setSaving] = useState(false);
  const look = { checked, onChange: setChecked };
  const refuse = async () => {
    setSaving(true);
    await new Promise((resolve) => setTimeout(resolve, 500));
    setSaving(false);
  };
  return (
    <Row label={name}>
      <Form {...look} label={name} />
      <Form {...look} label={`${name}, the other`} checked={!checked} onChange={(on) => setChecked(!on)} />
      <Form {...look} label={`${name}, disabled`} disabled />
      <Form {...look} label={`${name}, refused`} checked={false} saving={saving} onChange={refuse} />
      <Form {...look} label={`${name}, ignored`} checked={false} onChange={() => {}} />
      <Form {...look} label={`${name}, leading`} caption="Leading" />
      <Form {...look} label={`${name}, trailing`} caption="Disabled" captionSide="trailing" disabled />
      <Form {...look} label={`${name}, large`} caption="Large" captionSide="trailing" width={80} height={40} />
    </Row>
  );
}
