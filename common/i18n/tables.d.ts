/** The text of a language table. */
declare module '*.json?raw' {
  const text: string;
  export default text;
}
