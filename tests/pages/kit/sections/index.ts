export { Buttons } from './buttons.tsx';
export { Choices } from './choices.tsx';
export { Colors } from './colors.tsx';
export { Fields } from './fields.tsx';
export { Loading } from './loading.tsx';
export { PageButtons } from './page-buttons.tsx';
export { Tags } from './tags.tsx';
export { Type } from './type.tsx';
