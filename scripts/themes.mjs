/** Makes the rules of both themes from a style sheet whose values are written as `light-dark(light, dark)`. */

// Either value may hold functions, such as rgb(…).
const TWO_VALUES = /light-dark\(((?:[^(),]|\([^()]*\))*),\s*((?:[^()]|\([^()]*\))*)\)/g;
const DECLARATION = /--[\w-]+:[^;]*light-dark\([^;]*;/g;

/**
 * The style sheet with its light values, followed by the dark ones: for a root element that names
 * the dark theme, and for one that names none while the system's scheme is dark. Any other element
 * that names the light theme has it for itself and what is in it.
 */
export function splitThemes(css) {
  const dark = (css.match(DECLARATION) ?? []).join('\n').replace(TWO_VALUES, '$2');
  const light = css.replace(TWO_VALUES, '$1').replaceAll(':root {', ':root, [data-zelu-theme="light"] {');
  return `${light}
:root[data-zelu-theme="dark"] { ${dark} }
@media (prefers-color-scheme: dark) { :root:not([data-zelu-theme]) { ${dark} } }`;
}

/** The Vite plugin that does so for the design tokens. */
export const themes = {
  name: 'themes',
  enforce: 'pre',
  transform: { filter: { id: /\/tokens\.css$/ }, handler: splitThemes },
};
