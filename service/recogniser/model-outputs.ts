import { BinaryReader, BinaryWriter, WireType } from '@bufbuild/protobuf/wire';

/**
 * A model tells only what its file names as an output. This names more of the values that it comes across, for a file which is one
 * `If` with a branch for the first and one for all later tokens.
 */

/** Field numbers of the messages that such a file consists of. */
const MODEL = { graph: 7 };
const GRAPH = { node: 1, output: 12 };
const NODE = { output: 2, attribute: 5 };
const ATTRIBUTE = { graph: 6 };
const VALUE = { name: 1, type: 2 };
const TYPE = { tensor: 1 };
const TENSOR = { element: 1 };
const FLOAT = 1;

const part = (number: number, content: Uint8Array) => new BinaryWriter().tag(number, WireType.LengthDelimited).bytes(content).finish();

/** Changes each field of that number, and adds others behind all. */
function edit(message: Uint8Array, number: number, change: (content: Uint8Array) => Uint8Array, added: readonly Uint8Array[] = []) {
  const reader = new BinaryReader(message);
  const writer = new BinaryWriter();
  while (reader.pos < reader.len) {
    const [field, type] = reader.tag();
    if (field === number) writer.raw(part(field, change(reader.bytes())));
    else writer.tag(field, type).raw(reader.skip(type, field));
  }
  for (const field of added) writer.raw(field);
  return writer.finish();
}

export function withOutputs(model: Uint8Array, names: readonly string[]): Uint8Array {
  const floats = part(TYPE.tensor, new BinaryWriter().tag(TENSOR.element, WireType.Varint).int32(FLOAT).finish());
  const named = names.map((name) => ({ name: new TextEncoder().encode(name) }));
  const values = named.map(({ name }) => part(GRAPH.output, Buffer.concat([part(VALUE.name, name), part(VALUE.type, floats)])));
  const inBranch = (graph: Uint8Array) => Buffer.concat([graph, ...values]);
  const inAttribute = (attribute: Uint8Array) => edit(attribute, ATTRIBUTE.graph, inBranch);
  const outputs = named.map(({ name }) => part(NODE.output, name));
  const inNode = (node: Uint8Array) => edit(node, NODE.attribute, inAttribute, outputs);
  return edit(model, MODEL.graph, (graph) => edit(graph, GRAPH.node, inNode, values));
}
