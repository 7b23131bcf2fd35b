import Upload from 'lucide-react/icons/upload';
import { useRef } from 'react';
import { Avatar, type AvatarProps } from '../ui/avatars/avatar.tsx';
import { iconStroke } from '../ui/controls/icon-stroke.ts';
import { Spinner } from '../ui/controls/spinner.tsx';
import { takePickedFiles } from '../ui/picked-files.ts';
import { AVATAR_MIME_TYPES } from './avatar-file.ts';
import styles from './avatar-picker.module.css';

export interface AvatarPickerProps extends Pick<AvatarProps, 'size' | 'name' | 'seedKey' | 'imageUrl'> {
  label: string;
  uploading: boolean;
  disabled?: boolean;
  /** Absent where the photo can't be changed. */
  onPick?: ((file: File) => void) | undefined;
}

/** A photo, or what stands for it. A click lets the user choose another one. */
export function AvatarPicker({ label, uploading, disabled = false, onPick, ...avatar }: AvatarPickerProps) {
  const picker = useRef<HTMLInputElement>(null);
  return (
    <>
      <button
        type="button"
        className={styles.avatar}
        aria-label={label}
        data-tooltip={onPick && label}
        aria-busy={uploading || undefined}
        disabled={!onPick || uploading || disabled}
        onClick={() => picker.current?.click()}
      >
        <Avatar {...avatar} />
        {onPick && (
          <span className={styles.overlay} aria-hidden>
            {uploading ? <Spinner size={16} /> : <Upload {...iconStroke(16)} />}
          </span>
        )}
      </button>
      <input
        ref={picker}
        type="file"
        hidden
        accept={AVATAR_MIME_TYPES.join(',')}
        onChange={({ target }) => {
          const [file] = takePickedFiles(target);
          if (file) onPick?.(file);
        }}
      />
    </>
  );
}
