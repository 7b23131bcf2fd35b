import { answer, area, args, postForm } from '../area.ts';
import { type FileArgument, formOf } from '../forms.ts';

export interface ImageUpload {
  readonly file: FileArgument;
  readonly filename?: string;
  /** What the picture is for, such as "avatar". */
  readonly purpose: string;
}

const imageForm = ({ file, filename, purpose }: ImageUpload) => formOf(['file', file, filename || 'image'], ['purpose', purpose]);

/** Pictures of the account, on the API server. */
export class UploadApi extends area({
  image: postForm('/upload/image', args(1, imageForm), answer<{ readonly url: string }>),
}) {}
