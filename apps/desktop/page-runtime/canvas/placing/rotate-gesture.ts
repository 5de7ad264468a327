/** Turns a selected box around its middle. With Shift it stands at every fifteenth degree only. */
import { refusesGesture } from './gesture-step.ts';
import { followHandle } from './handle-drag.ts';
import { beginReshaping } from './reshaped-box.ts';
import { isMirrored, readRotationDeg, writeRotationDeg } from './rotation.ts';

export function startRotate(target: HTMLElement, press: MouseEvent): void {
  if (refusesGesture(target)) return;
  const { left, top, width, height } = target.getBoundingClientRect();
  const pointedAt = ({ clientX, clientY }: MouseEvent) =>
    (Math.atan2(clientY - top - height / 2, clientX - left - width / 2) * 180) / Math.PI;
  const pressedAt = pointedAt(press);
  const start = readRotationDeg(target);
  const direction = isMirrored(target) ? -1 : 1;
  const box = beginReshaping(target);
  followHandle('grabbing', {
    move(event) {
      // Worked out from the press every time, so nothing adds up between moves. Where atan2 jumps
      // from 180 to -180 the difference is a full turn, which writeRotationDeg folds away.
      const angle = start + direction * (pointedAt(event) - pressedAt);
      // Shift rounds the angle itself, not the way turned: a start of 10 plus 14 gives 24, which
      // becomes 30.
      writeRotationDeg(target, event.shiftKey ? Math.round(angle / STEP_DEG) * STEP_DEG : angle);
      box.changed();
    },
    end: (cancelled) => box.end('Rotate', cancelled),
  });
}

const STEP_DEG = 15;
