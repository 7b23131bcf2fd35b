const STYLES = [
  ...['display-1', 'heading-1', 'heading-2', 'display-2', 'heading-3', 'paragraph-base', 'body-base', 'body-base-medium'],
  ...['body-small', 'caption', 'document-code'],
];

export function Type() {
  return STYLES.map((name) => (
    <p key={name} style={{ font: `var(--zelu-type-${name})`, letterSpacing: `var(--zelu-type-${name}-letter-spacing)`, marginBottom: 8 }}>
      Ana will check 1,240 figures · {name}
    </p>
  ));
}
