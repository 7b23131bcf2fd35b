import { Spinner } from '../../../../renderer/ui/controls/spinner.tsx';
import { SkeletonBlock, SkeletonStack } from '../../../../renderer/ui/surfaces/skeleton.tsx';
import { Row } from '../row.tsx';

export function Loading() {
  return (
    <>
      <Row label="Spinners">
        {[12, 16, 20, 28, 40].map((size) => (
          <Spinner key={size} size={size} />
        ))}
        <Spinner size={28} strokeWidth={3} label="Loading" />
      </Row>
      <Row label="Skeletons">
        <SkeletonBlock width={72} height={72} />
        <div className="kit-field">
          <SkeletonStack lines={[72, 100, 40]} />
        </div>
        <div className="kit-field">
          <SkeletonStack lines={[{ width: '50%', height: 20 }, 100, 88, { width: 64, height: 24, radius: 'lg' }]} />
        </div>
      </Row>
    </>
  );
}
