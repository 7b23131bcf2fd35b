import { Row } from '../row.tsx';

const GROUPS = {
  Planes: ['background', 'surface-secondary', 'surface', 'overlay', 'segment', 'default', 'background-inverse'],
  Roles: ['accent', 'accent-soft', 'danger', 'success', 'warning', 'blue-mark'],
  Tints: ['blue-strong', 'brand', 'lynch', 'lynch-strong', 'stone', 'stone-strong', 'violet', 'yellow'].map((name) => `tint-${name}`),
  Palette: [
    'ruby red coral orange amber yellow lime green emerald jade teal brand cyan sky blue indigo violet purple orchid pink rose'.split(' '),
    'gray zinc neutral stone lynch'.split(' '),
  ]
    .flat()
    .flatMap((hue) => [`color-${hue}-300`, `color-${hue}-400`]),
};

export function Colors() {
  return Object.entries(GROUPS).map(([label, names]) => (
    <Row key={label} label={label}>
      {names.map((name) => (
        <span key={name} className="kit-swatch" title={name} style={{ background: `var(--zelu-${name})` }} />
      ))}
    </Row>
  ));
}
