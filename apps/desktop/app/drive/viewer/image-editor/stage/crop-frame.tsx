// The frame that says what a crop keeps. It only moves over the picture: nothing is drawn again while it is dragged.
import type { ReactNode } from 'react';
import type { CropRect, PictureSize } from '#shared/service/image-routes.ts';
import { useTranslation } from '../../../../core/words/provider.tsx';
import { CROP_HANDLES, type CropHandle, type DragOptions, dragCrop } from '../crop.ts';
import { placedAt, useDragging } from './dragging.ts';

export interface CropFrameProps {
  crop: CropRect;
  options: DragOptions;
  /** The picture as it is shown. */
  box: PictureSize;
  onCrop(crop: CropRect): void;
}

export function CropFrame({ crop, options, box, onCrop }: CropFrameProps): ReactNode {
  const { t } = useTranslation();
  const dragging = useDragging<CropRect>(box);
  const grip = (handle: CropHandle): ReactNode => (
    <button
      key={handle}
      type="button"
      className={handle === 'move' ? 'ie-crop-body' : 'ie-crop-handle'}
      data-handle={handle}
      aria-label={t(`imageEditor.handle.${handle}`)}
      {...dragging(crop, (start, dx, dy) => onCrop(dragCrop(start, handle, dx, dy, options)))}
    />
  );
  return (
    <>
      <div className="ie-layer ie-crop-shade">
        <div style={placedAt(crop)} />
      </div>
      <div className="ie-crop" style={placedAt(crop)}>
        {grip('move')}
        {CROP_HANDLES.map(grip)}
      </div>
    </>
  );
}
