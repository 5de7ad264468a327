// What stands around every animated scene. Screen readers pass it by: the words beside it say the same.
import type { ReactNode, Ref } from 'react';
import './scenes.css';

export interface SceneFrameProps {
  id: string;
  phase: string;
  /** The state is taken at once. */
  snap: boolean;
  /** All movement holds where it is. */
  paused: boolean;
  rtl: boolean;
  /** The scene's root, in which boxes are measured. */
  rootRef: Ref<HTMLDivElement>;
  children: ReactNode;
}

export function SceneFrame({ id, phase, snap, paused, rtl, rootRef, children }: SceneFrameProps): ReactNode {
  return (
    <div
      ref={rootRef}
      className={paused ? 'wn-scene is-paused' : 'wn-scene'}
      data-scene={id}
      data-phase={phase}
      data-snap={snap ? '1' : '0'}
      aria-hidden="true"
      dir={rtl ? 'rtl' : 'ltr'}
    >
      <div className="wn-sc-body">{children}</div>
    </div>
  );
}
