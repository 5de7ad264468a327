import { type ReactNode, useEffect, useState } from 'react';
import type { FaceRef, PhotoPeopleBridge } from './photo-people-bridge.ts';
import './photo-people.css';

export interface PeopleFaceProps {
  bridge: PhotoPeopleBridge;
  f: FaceRef;
  size?: 'xl' | 'lg';
  /** Without one, the words beside it say who it is. */
  label?: string;
}

/** Twice as large as it is drawn. */
const PIXELS = { xl: 208, lg: 152, standard: 96 } as const;

/** One face. The place stays empty while there is no picture. */
export function PeopleFace({ bridge, f: { fileRef, face }, size, label }: PeopleFaceProps): ReactNode {
  const [src, setSrc] = useState<string | null>(null);
  useEffect(() => {
    let isShown = true;
    setSrc(null);
    bridge.crop(fileRef, face, PIXELS[size ?? 'standard']).then(
      (picture) => isShown && setSrc(picture),
      () => {},
    );
    return () => {
      isShown = false;
    };
  }, [bridge, fileRef, face, size]);
  const named = label ? { role: 'img', 'aria-label': label } : { 'aria-hidden': true };
  return (
    <span className="tph-face" data-size={size} data-lx-private="people" {...named}>
      {src && <img src={src} alt="" draggable={false} />}
    </span>
  );
}
