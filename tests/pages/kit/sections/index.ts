export { Colors } from './colors.tsx';
export { Type } from './type.tsx';
