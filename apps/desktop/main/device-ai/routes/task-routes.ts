// All routes that this computer's own model answers.
import { chatRoutes } from '../chat/device-chat.ts';
import { pictureRoutes } from '../pictures/picture-task.ts';
import { skillRoutes } from '../skills/skill-routes.ts';
import { suggestRoutes } from '../suggest/device-suggest.ts';
import { classifyRoutes } from '../tasks/classify.ts';
import { createRoutes } from '../tasks/create.ts';
import { videoMotionRoutes } from '../tasks/video-motion.ts';
import { driverRoutes } from './driver-routes.ts';
import type { OffersRoutes } from './task-tools.ts';

/**
 * The order counts only if two of these offer the same path: the later one then wins, without an
 * error.
 */
const TASKS: readonly OffersRoutes[] = [
  driverRoutes,
  skillRoutes,
  classifyRoutes,
  createRoutes,
  suggestRoutes,
  chatRoutes,
  pictureRoutes,
  videoMotionRoutes,
];

/**
 * Calls each offer with the same tools and merges the results into a new object, so no offer's own
 * table is changed.
 */
export const taskRoutes: OffersRoutes = (tools) => Object.assign({}, ...TASKS.map((offer) => offer(tools)));
