// What stands around an intro scene: the editor's window, whose bar stays put, and the sheet in which the camera moves.
import { type ReactNode, type Ref, useEffect, useState } from 'react';
import type { View } from '../camera.ts';
import './intro-scenes.css';

export interface FrameProps {
  /** Which window it is: a finger's, or a mouse's. */
  form: 'phone' | 'desk';
  phase: string;
  snap: boolean;
  rtl: boolean;
  /** The canvas, in which boxes are measured. */
  rootRef: Ref<HTMLDivElement>;
  scene: string;
  /** Null draws the scene as it is. */
  view: View | null;
  /** Over the canvas; the camera doesn't move it. */
  hud?: ReactNode;
  /** The editor's bar. Without it the canvas stands alone. */
  chrome?: ReactNode;
  /** Moves with the camera, and may leave the sheet. */
  over?: ReactNode;
  winRef?: Ref<HTMLDivElement>;
  children: ReactNode;
}

const PLAIN: View = { s: 1, x: 0, y: 0 };

export function Frame(props: FrameProps): ReactNode {
  const { view, hud, chrome, over, children } = props;
  const { s, x, y } = view ?? PLAIN;
  const glides = useGliding(view !== null);
  const camera = {
    className: 'ei-camera',
    'data-glide': glides ? '1' : '0',
    style: { transform: `translate(${x}px, ${y}px) scale(${s})` },
  };
  const canvas = (
    <div ref={props.rootRef} className="ei-canvas">
      <div {...camera}>{children}</div>
      {hud}
    </div>
  );
  return (
    <div
      className="ei-scene"
      data-form={props.form}
      data-scene={props.scene}
      data-phase={props.phase}
      data-snap={props.snap ? '1' : '0'}
      data-zoom={s > 1 ? '1' : '0'}
      aria-hidden="true"
      dir={props.rtl ? 'rtl' : 'ltr'}
    >
      {chrome ? (
        <div ref={props.winRef} className="ei-window">
          {chrome}
          <div className="ei-sheet">
            {canvas}
            {over && (
              <div className="ei-over">
                <div {...camera}>{over}</div>
              </div>
            )}
          </div>
        </div>
      ) : (
        canvas
      )}
    </div>
  );
}

/** The camera stands in its first place at once, and glides from there on. */
function useGliding(isFramed: boolean): boolean {
  const [glides, setGlides] = useState(false);
  useEffect(() => {
    if (!isFramed) return;
    let frame = requestAnimationFrame(() => {
      frame = requestAnimationFrame(() => setGlides(true));
    });
    return () => cancelAnimationFrame(frame);
  }, [isFramed]);
  return glides;
}
