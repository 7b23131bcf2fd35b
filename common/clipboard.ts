/** What the system's clipboard holds that a page's own paste can't read. */

/** A picture in copied rich text. */
export interface ClipboardImage {
  readonly name: string;
  readonly type: string;
  readonly data: Uint8Array<ArrayBuffer>;
}

/** What was copied in the system's file manager. */
export type CopiedFiles =
  | { readonly kind: 'none' }
  | {
      readonly kind: 'files';
      readonly files: readonly { readonly name: string; readonly data: Uint8Array<ArrayBuffer> }[];
      /** Some were left out. */
      readonly tooLarge: boolean;
      readonly unreadable: boolean;
    };
