/** What the shell uses of the package "x11", which brings no types. */
declare module 'x11' {
  type Answer<T> = (failure: Error | null, value: T) => void;

  export interface XEvent {
    readonly name: string;
    /** The window that the event is about. */
    readonly wid: number;
    readonly atom?: number;
    /** Whether the property has a new value (0) or has gone (1). */
    readonly state?: number;
    /** Of an answer about copied content: for which window it is, and where it stands; 0 for nowhere. */
    readonly requestor?: number;
    readonly property?: number;
    readonly parent?: number;
    readonly x?: number;
    readonly y?: number;
    readonly height?: number;
    /** Of a mouse button: which one. */
    readonly detail?: number;
    /** Of a message: its type, and what it says. */
    readonly message_type?: number;
    readonly data?: readonly number[];
    readonly rawData: Buffer;
  }

  export interface XClient {
    readonly eventMask: Readonly<Record<'StructureNotify' | 'SubstructureNotify' | 'PropertyChange' | 'FocusChange', number>>;
    on(event: 'event', listener: (event: XEvent) => void): void;
    on(event: 'error', listener: (failure: Error) => void): void;
    on(event: 'end', listener: () => void): void;
    terminate(): void;
    require(extension: 'randr', answer: Answer<RandR>): void;
    require(extension: 'shape', answer: Answer<Shape>): void;
    require(extension: 'screen-saver', answer: Answer<ScreenSaver>): void;
    require(extension: 'xinput', answer: Answer<XInput>): void;
    InternAtom(onlyIfExists: boolean, name: string, answer: Answer<number>): void;
    GetProperty(
      remove: 0 | 1,
      wid: number,
      name: number,
      type: 0,
      offset: number,
      length: number,
      answer: Answer<{ type: number; format: number; data: Buffer }>,
    ): void;
    DeleteProperty(wid: number, name: number): void;
    ConvertSelection(requestor: number, selection: number, target: number, property: number, time: 0): void;
    GetImage(
      format: 2,
      drawable: number,
      x: number,
      y: number,
      width: number,
      height: number,
      planes: number,
      answer: Answer<{ depth: number; data: Buffer }>,
    ): void;
    ChangeProperty(mode: 0, wid: number, name: number, type: number, format: 8 | 32, data: readonly number[] | Buffer): void;
    ChangeWindowAttributes(wid: number, values: { eventMask?: number; backgroundPixel?: number; backgroundPixmap?: number }): void;
    ConfigureWindow(wid: number, values: { x: number; y: number; width?: number; height?: number }): void;
    /** Of the states, 2 is a window that shows: it is mapped, and so is whatever it stands in. */
    GetWindowAttributes(wid: number, answer: Answer<{ mapState: number }>): void;
    GetGeometry(wid: number, answer: Answer<{ width: number; height: number }>): void;
    TranslateCoordinates(from: number, to: number, x: number, y: number, answer: Answer<{ destX: number; destY: number }>): void;
    GetInputFocus(answer: Answer<{ focus: number }>): void;
    QueryPointer(wid: number, answer: Answer<{ rootX: number; rootY: number; keyMask: number }>): void;
    QueryTree(wid: number, answer: Answer<{ children: number[] }>): void;
    MapWindow(wid: number): void;
    DestroyWindow(wid: number): void;
    SetInputFocus(wid: number, revertTo: number): void;
    AllocID(): number;
    CreateWindow(wid: number, parent: number, x: number, y: number, width: number, height: number): void;
    ReparentWindow(wid: number, parent: number, x: number, y: number): void;
    SendEvent(
      destination: number,
      propagate: 0,
      eventMask: number,
      event: {
        readonly name: 'ConfigureNotify';
        readonly wid: number;
        readonly wid1: number;
        readonly aboveSibling: number;
        readonly x: number;
        readonly y: number;
        readonly width: number;
        readonly height: number;
        readonly borderWidth: number;
        readonly overrideRedirect: number;
      },
    ): void;
    SendClientMessage(destination: number, wid: number, type: number, format: 32, data: readonly number[], eventMask?: number): void;
  }

  export interface RandR {
    readonly NotifyMask: { readonly ScreenChange: number };
    SelectInput(wid: number, mask: number): void;
    GetScreenResourcesCurrent(wid: number, answer: Answer<{ outputs: number[]; config_timestamp: number }>): void;
    GetOutputInfo(output: number, time: number, answer: Answer<{ name: string; crtc: number }>): void;
    GetCrtcInfo(crtc: number, time: number, answer: Answer<{ x: number; y: number; width: number; height: number }>): void;
    GetOutputPrimary(wid: number, answer: Answer<number>): void;
  }

  export interface Shape {
    readonly Kind: { readonly Bounding: number; readonly Input: number };
    readonly Op: { readonly Set: number };
    Rectangles(
      operation: number,
      kind: number,
      wid: number,
      x: number,
      y: number,
      rectangles: readonly (readonly [x: number, y: number, width: number, height: number])[],
    ): void;
  }

  export interface ScreenSaver {
    Suspend(suspend: boolean): void;
  }

  export interface XInput {
    readonly AllMasterDevices: number;
    XISelectEvents(wid: number, masks: { deviceId: number; mask: readonly 'RawButtonPress'[] }): void;
  }

  interface Display {
    readonly client: XClient;
    readonly screen: readonly { readonly root: number; readonly pixel_width: number; readonly pixel_height: number }[];
  }

  const x11: { createClient(options: { display: string }, answer: Answer<Display>): XClient };
  export default x11;
}
