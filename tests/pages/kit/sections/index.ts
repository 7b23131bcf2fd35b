export { Buttons } from './buttons.tsx';
export { Colors } from './colors.tsx';
export { Fields } from './fields.tsx';
export { Loading } from './loading.tsx';
export { Type } from './type.tsx';
