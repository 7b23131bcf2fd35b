import type { PagePort } from '../../../common/page-port.ts';
import page from './privacy-settings.html?raw';
import type { PermissionSwitch, PrivacySettingsWords } from './protocol.ts';

/** The page of the privacy settings: a switch for each permission, the wanted one marked. */

declare const pagePort: PagePort;
declare const processArguments: readonly [channel: string, ...PrivacySettingsWords];

const [channel, current, title, description] = processArguments;

addEventListener('DOMContentLoaded', async () => {
  document.body.innerHTML = page;
  for (const [id, text] of Object.entries({ title, description })) (document.getElementById(id) as HTMLElement).textContent = text;
  const switches = (await pagePort.request(`${channel}.look`)) as readonly PermissionSwitch[];
  document.getElementById('switches')?.append(...switches.map(toRow));
});
addEventListener('keydown', ({ key }) => {
  if (key === 'Escape') void pagePort.request(`${channel}.cancel`);
});

function toRow({ permission, label, isOn }: PermissionSwitch): HTMLElement {
  const row = document.createElement('label');
  row.toggleAttribute('data-current', permission === current);
  const control = Object.assign(document.createElement('input'), { type: 'checkbox', role: 'switch', checked: isOn });
  control.onchange = () => void pagePort.request(`${channel}.decide`, { permission, isOn: control.checked });
  row.append(label, control);
  return row;
}
