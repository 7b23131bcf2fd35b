/** Style sheets that are imported as their text. */
declare module '*.css?raw' {
  const text: string;
  export default text;
}
