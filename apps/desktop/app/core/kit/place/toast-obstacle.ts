// What comes to the window's foot while a toast is shown there lifts that toast.
import { toastObstacles } from './toast-lift.ts';

/** The `ref` of an element that toasts must not cover, beside `TOAST_AVOID_ATTR`. */
export function liftsToasts(element: Element | null): void {
  if (element) toastObstacles.update((count) => count + 1);
}
