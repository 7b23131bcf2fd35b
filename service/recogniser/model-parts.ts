import { closeSync, fstatSync, openSync, readSync } from 'node:fs';
import { basename } from 'node:path';
import { BinaryReader, BinaryWriter, WireType } from '@bufbuild/protobuf/wire';

/**
 * The decoder's file is one `If`: a branch for the first tokens and one for all later ones, both of which the runtime would make
 * ready, weights and all. This makes models that only do what is asked of them and leave their weights in the file, where the runtime
 * finds them: that takes half the time and the memory.
 */

/** Field numbers of the messages that such a file consists of. */
const MODEL = { graph: 7 };
const GRAPH = { node: 1, name: 2, weights: 5, input: 11, output: 12 };
const NODE = { input: 1, output: 2, operator: 4, attribute: 5 };
const ATTRIBUTE = { name: 1, graph: 6 };
const WEIGHTS = { name: 8, content: 9, place: 13, isElsewhere: 14 };
const ENTRY = { key: 1, value: 2 };
const VALUE = { name: 1, type: 2 };
const TYPE = { tensor: 1 };
const TENSOR = { element: 1 };
const FLOAT = 1;

/** What has fewer bytes is no longer than the note where it stands. */
const FEWEST_BYTES = 256;

interface Field {
  readonly number: number;
  /** Where it begins in the file, where its content does, and where both end. */
  readonly begin: number;
  readonly content: number;
  readonly end: number;
}
/** No tag with a length is longer. */
const HEAD_BYTES = 20;

function read(file: number, begin: number, end: number): Uint8Array {
  const bytes = new Uint8Array(end - begin);
  return bytes.subarray(0, readSync(file, bytes, 0, bytes.length, begin));
}
const contentOf = (file: number, { content, end }: Field) => read(file, content, end);

/** The fields of a message in a file. */
function fieldsIn(file: number, begin: number, end: number): Field[] {
  const fields: Field[] = [];
  for (let at = begin; at < end; at = fields.at(-1)?.end ?? end) {
    const head = new BinaryReader(read(file, at, at + HEAD_BYTES));
    const [number, type] = head.tag();
    const length = type === WireType.LengthDelimited ? head.uint32() : 0;
    if (type !== WireType.LengthDelimited) head.skip(type, number);
    fields.push({ number, begin: at, content: at + head.pos, end: at + head.pos + length });
  }
  return fields;
}

const field = (number: number, content: Uint8Array | string) => {
  const bytes = Buffer.from(content);
  return Buffer.concat([new BinaryWriter().tag(number, WireType.LengthDelimited).uint32(bytes.length).finish(), bytes]);
};
const numberField = (number: number, value: number) => new BinaryWriter().tag(number, WireType.Varint).int32(value).finish();

/** What each field of that number holds. */
function contentsIn(message: Uint8Array, wanted: number): Uint8Array[] {
  const reader = new BinaryReader(message);
  const contents: Uint8Array[] = [];
  while (reader.pos < reader.len) {
    const [number, type] = reader.tag();
    if (number === wanted) contents.push(reader.bytes());
    else reader.skip(type, number);
  }
  return contents;
}
const textsIn = (message: Uint8Array, number: number) => contentsIn(message, number).map((content) => Buffer.from(content).toString());
const textIn = (message: Uint8Array, number: number) => textsIn(message, number)[0] ?? '';

/** The weights without their content, but with a note of where it stands in a file of that name. */
function noteOf(file: number, location: string, weights: Field): Uint8Array {
  const fields = fieldsIn(file, weights.content, weights.end);
  const content = fields.find(({ number }) => number === WEIGHTS.content);
  if (!content || content.end - content.content < FEWEST_BYTES) return contentOf(file, weights);
  const place = { location, offset: content.content, length: content.end - content.content };
  return Buffer.concat([
    ...fields.filter((each) => each !== content).map(({ begin, end }) => read(file, begin, end)),
    ...Object.entries(place).map(([key, value]) =>
      field(WEIGHTS.place, Buffer.concat([field(ENTRY.key, key), field(ENTRY.value, String(value))])),
    ),
    numberField(WEIGHTS.isElsewhere, 1),
  ]);
}

/** Tells the name of a value, and that it consists of floats. */
const floats = (name: string) =>
  Buffer.concat([field(VALUE.name, name), field(VALUE.type, field(TYPE.tensor, numberField(TENSOR.element, FLOAT)))]);

const shapeNode = (input: string, outputs: readonly string[]) =>
  Buffer.concat([field(NODE.input, input), ...outputs.map((name) => field(NODE.output, name)), field(NODE.operator, 'Shape')]);

export interface Part {
  readonly branch: 'then_branch' | 'else_branch';
  /** Any values that the branch comes across, all of them floats. */
  readonly outputs: readonly string[];
  /** Stands in for each value that is only asked for its shape. */
  readonly shape?: string;
}

/** Models that each make some values of a larger one. */
export function partsOf(path: string, parts: readonly Part[]): Uint8Array[] {
  const file = openSync(path, 'r');
  try {
    const model = fieldsIn(file, 0, fstatSync(file).size);
    const others = model.filter(({ number }) => number !== MODEL.graph).map(({ begin, end }) => read(file, begin, end));
    const graph = model.filter(({ number }) => number === MODEL.graph).flatMap(({ content, end }) => fieldsIn(file, content, end));
    const fieldsOf = (wanted: number) => graph.filter(({ number }) => number === wanted);
    const branches = fieldsOf(GRAPH.node).flatMap((node) => contentsIn(contentOf(file, node), NODE.attribute));
    const inputs = fieldsOf(GRAPH.input).map((input) => contentOf(file, input));
    const weights = fieldsOf(GRAPH.weights).map((each) => noteOf(file, basename(path), each));
    return parts.map((part) => {
      const { nodes, needed } = nodesOf(part, branches);
      const content = [
        ...nodes.map((node) => field(GRAPH.node, node)),
        field(GRAPH.name, part.branch),
        ...weights.filter((each) => needed.has(textIn(each, WEIGHTS.name))).map((each) => field(GRAPH.weights, each)),
        ...inputs.filter((each) => needed.has(textIn(each, VALUE.name))).map((each) => field(GRAPH.input, each)),
        ...part.outputs.map((name) => field(GRAPH.output, floats(name))),
      ];
      return Buffer.concat([...others, field(MODEL.graph, Buffer.concat(content))]);
    });
  } finally {
    closeSync(file);
  }
}

/** The steps on the way to the outputs, and the names of all values that they need. */
function nodesOf({ branch, outputs, shape }: Part, branches: readonly Uint8Array[]) {
  const needed = new Set(outputs);
  const nodes: Uint8Array[] = [];
  const graphs = branches.filter((each) => textIn(each, ATTRIBUTE.name) === branch).flatMap((each) => contentsIn(each, ATTRIBUTE.graph));
  for (const step of graphs.flatMap((graph) => contentsIn(graph, GRAPH.node)).toReversed()) {
    const made = textsIn(step, NODE.output);
    if (!made.some((name) => needed.has(name))) continue;
    const node = shape && textIn(step, NODE.operator) === 'Shape' ? shapeNode(shape, made) : step;
    for (const name of textsIn(node, NODE.input)) needed.add(name);
    nodes.push(node);
  }
  return { nodes: nodes.toReversed(), needed };
}
