/** What the slides' reader needs of it. The package's own types would bring those of the DOM to all code. */
declare module '@xmldom/xmldom/lib/index.js' {
  export interface XmlNode {
    readonly nodeName: string;
    readonly textContent: string | null;
    readonly parentNode: XmlNode | null;
  }
  export interface XmlElement extends XmlNode {
    getElementsByTagName(name: string): ArrayLike<XmlElement>;
  }
  export const DOMParser: new (options: {
    readonly errorHandler: Readonly<Record<'warning' | 'error' | 'fatalError', (message: string) => void>>;
  }) => { parseFromString(xml: string, type: string): XmlElement | undefined };
}
