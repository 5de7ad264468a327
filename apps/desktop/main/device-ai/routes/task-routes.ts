// All routes that this computer's own model answers.
import { skillRoutes } from '../skills/skill-routes.ts';
import { classifyRoutes } from '../tasks/classify.ts';
import { driverRoutes } from './driver-routes.ts';
import type { OffersRoutes } from './task-tools.ts';

const TASKS: readonly OffersRoutes[] = [driverRoutes, skillRoutes, classifyRoutes];

export const taskRoutes: OffersRoutes = (tools) => Object.assign({}, ...TASKS.map((offer) => offer(tools)));
