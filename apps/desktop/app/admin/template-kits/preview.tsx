// A page of a kit, made small. It is a stranger's until staff have looked at it: its scripts get an origin of their own.
import { type ReactNode, useLayoutEffect, useRef, useState } from 'react';
import { apiUrl } from '../../core/service/api-address.ts';
import { fileUrl } from './kit-requests.ts';

export interface KitPreviewProps {
  slug: string;
  face: string;
  version?: string | null;
  /** What the page is laid out for. */
  width?: number;
  height?: number;
}

export function KitPreview({ slug, face, version, width = 1280, height = 820 }: KitPreviewProps): ReactNode {
  const box = useRef<HTMLDivElement>(null);
  const [scale, setScale] = useState(0.25);
  useLayoutEffect(() => {
    const place = box.current!;
    const size = new ResizeObserver(() => setScale(place.clientWidth / width));
    size.observe(place);
    return () => size.disconnect();
  }, [width]);
  return (
    <div ref={box} className="sat-preview" style={{ aspectRatio: `${width} / ${height}` }}>
      <iframe
        src={apiUrl(fileUrl(slug, `${face}.html`, version))}
        sandbox="allow-scripts"
        loading="lazy"
        tabIndex={-1}
        title={`${slug}, ${faceName(face)}`}
        style={{ width, height, transform: `scale(${scale})` }}
      />
    </div>
  );
}

const FACES = new Map([
  ['presentation', 'Slides'],
  ['doc', 'Document'],
  ['webpage', 'Web page'],
]);

export const faceName = (face: string): string => FACES.get(face) ?? face;
