// A QR code on a screen.
import { type ReactNode, useMemo } from 'react';
import { type QrCorrection, type QrDrawing, qrDrawing } from '#shared/exports/qr-svg.ts';
import { createLogger } from '../../log/logger.ts';

export interface QrCodeSvgProps {
  value: string;
  /** In pixels. */
  size?: number;
  /** What a person hears who can't see it. Without one it is only an ornament. */
  label: string;
  ecc?: QrCorrection;
}

const log = createLogger('qr-code');

/** Nothing, for a value that is too long for a code. */
export function QrCodeSvg({ value, size = 208, label, ecc = 'M' }: QrCodeSvgProps): ReactNode {
  const drawing = useMemo(() => drawingOf(value, ecc), [value, ecc]);
  if (!drawing) return null;
  const { side, path } = drawing;
  const meaning = label ? { role: 'img', 'aria-label': label } : { 'aria-hidden': true };
  return (
    <svg viewBox={`0 0 ${side} ${side}`} width={size} height={size} shapeRendering="crispEdges" {...meaning}>
      <rect width={side} height={side} fill="#ffffff" />
      <path d={path} fill="#000000" />
    </svg>
  );
}

function drawingOf(value: string, ecc: QrCorrection): QrDrawing | null {
  try {
    return qrDrawing(value, ecc);
  } catch {
    log.error('qr-encode-failed');
    return null;
  }
}
