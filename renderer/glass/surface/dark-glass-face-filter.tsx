import { useMemo } from 'react';
import { DARK_FACE_BLACK, DARK_FACE_GAIN_TABLE, DARK_FACE_WHITE, darkFaceBiasTable } from '../material/transfer-tables.ts';

const LUMA_ROW = '0.2126 0.7152 0.0722 0 0';

export interface DarkGlassFaceFilterProps {
  id: string;
  /** In pixels. */
  blur: number;
  saturation: number;
}

/** What dark glass makes of the page beneath: the lighter a place is there, the more it is dimmed. */
export function DarkGlassFaceFilter({ id, blur, saturation }: DarkGlassFaceFilterProps) {
  const biasTable = useMemo(() => darkFaceBiasTable(saturation), [saturation]);
  return (
    <filter id={id} x="0" y="0" width="100%" height="100%" colorInterpolationFilters="sRGB">
      <feGaussianBlur in="SourceGraphic" stdDeviation={blur} edgeMode="duplicate" result="faceSample" />
      <feGaussianBlur in="SourceGraphic" stdDeviation="8" edgeMode="duplicate" result="fillSample" />
      <feBlend in="faceSample" in2="fillSample" mode="darken" result="minimum" />
      <feComposite in="minimum" in2="faceSample" operator="arithmetic" k2="0.9" k3="0.1" result="held" />
      <feComposite in="held" in2="fillSample" operator="arithmetic" k2="0.5" k3="0.5" result="filled" />
      <feColorMatrix in="filled" values={`${LUMA_ROW} ${LUMA_ROW} ${LUMA_ROW} 0 0 0 0 1`} result="luma" />
      <Transfer values={DARK_FACE_GAIN_TABLE} result="gain" />
      <feBlend in="filled" in2="gain" mode="multiply" result="weighted" />
      <Transfer values={biasTable} result="bias" />
      <feComposite
        in="weighted"
        in2="bias"
        operator="arithmetic"
        k2={saturation}
        k3={DARK_FACE_WHITE + saturation}
        k4={-saturation}
        result="face"
      />
      <feComposite in="face" in2="SourceGraphic" operator="in" result="domFace" />
      <feFlood floodColor="white" floodOpacity={DARK_FACE_BLACK} result="flood" />
      <feComposite in="domFace" in2="flood" operator="over" />
    </filter>
  );
}

/** Maps the lightness of each place to the text of a table. */
const Transfer = ({ values, result }: { values: string; result: string }) => (
  <feComponentTransfer in="luma" result={result}>
    <feFuncR type="table" tableValues={values} />
    <feFuncG type="table" tableValues={values} />
    <feFuncB type="table" tableValues={values} />
  </feComponentTransfer>
);
