// What people can have made of films and explainers here. Until the service has answered, its last answer holds.
import { deviceStorage } from '../core/host/device-storage.ts';
import { createStore } from '../core/store.ts';

export const SLIDES_VIDEO_KEY = 'lx_slides_video';
export const MOTION_KEY = 'lx_motion_explainers';

/** Whoever draws a door reads it here. */
export const motionDoors = createStore({
  slidesVideo: recallSwitch(SLIDES_VIDEO_KEY),
  explainers: recallSwitch(MOTION_KEY),
  /** The service has answered, or hasn't in time. */
  areKnown: false,
});

export function recallSwitch(key: string): boolean {
  return deviceStorage()?.getItem(key) === '1';
}
