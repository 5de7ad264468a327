// The ground of the scenes about videos: the program's own screens stand on a canvas of fixed size, which is shown as large as
// there is room for. Nothing on it can be reached.
import { type CSSProperties, type ReactNode, type RefObject, useLayoutEffect, useState } from 'react';

/** In its own pixels. */
export const VW = 720;
const RATIO = 21 / 40;

/** 0 until the place of the canvas has a width. */
export function useCanvasScale(canvas: RefObject<HTMLElement | null>, width = VW): number {
  const [scale, setScale] = useState(0);
  useLayoutEffect(() => {
    const place = canvas.current?.parentElement;
    if (!place) return;
    const measure = (): void => {
      const room = place.clientWidth;
      if (room > 0) setScale(room / width);
    };
    measure();
    if (typeof ResizeObserver === 'undefined') return;
    const sizes = new ResizeObserver(measure);
    sizes.observe(place);
    return () => sizes.disconnect();
  }, [canvas, width]);
  return scale;
}

export function Canvas(props: {
  canvasRef: RefObject<HTMLDivElement | null>;
  scale: number;
  children: ReactNode;
  width?: number;
}): ReactNode {
  const { canvasRef, scale, children, width = VW } = props;
  const style: CSSProperties = {
    width,
    height: Math.round(width * RATIO),
    transform: `scale(${scale || 1})`,
    visibility: scale ? undefined : 'hidden',
  };
  return (
    <div ref={canvasRef} className="wn-vs-canvas" style={style} inert>
      {children}
    </div>
  );
}

const ENTERS_FROM_PX = 10;

/** How a piece comes in. In the still picture all of them are there at once. */
export function show(isOn: boolean, isStill: boolean, delayMs = 0): CSSProperties {
  return {
    opacity: isOn ? 1 : 0,
    transform: isOn ? undefined : `translateY(${ENTERS_FROM_PX}px)`,
    transitionDelay: `${isOn && !isStill ? delayMs : 0}ms`,
  };
}
