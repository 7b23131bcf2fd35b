/** Built into the code as it stands. */
declare module '*.txt?raw' {
  const text: string;
  export default text;
}
