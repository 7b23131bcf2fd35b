/** The text of a language table, which may still have to be read. */
declare module '*.json?raw' {
  const text: { toString(): string };
  export default text;
}
