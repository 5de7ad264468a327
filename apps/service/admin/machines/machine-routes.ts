// The machines behind the service, as its staff see and restart them.
import { type InferenceAnswer, LOG_LEVELS } from '#shared/service/admin/machines.ts';
import type { Routes, World } from '../../serving/area.ts';
import { textIn } from '../../serving/text-in.ts';
import { historyOf } from '../received/history-of.ts';
import { staff } from '../staff-route.ts';
import { deploymentAt } from './deployment.ts';
import { inferenceOf } from './inference-server.ts';
import { serverLog } from './server-log.ts';
import { podOf } from './server-pod.ts';
import { utilizationAt } from './utilization.ts';

/**
 * Connects the staff's requests about machines to the pod, the inference server, the log and the
 * figures of one world. The pod and the inference server are fetched once, when the routes are
 * made, so a restart or a stop from one route shows in what the others answer. Deployment, figures
 * and log are worked out anew for each request from the current time.
 */
const MOST_TEXT = 200;

export function machineStaffRoutes(world: World): Routes {
  const pod = podOf(world);
  const inference = inferenceOf(world);
  const action = (act: () => string) =>
    staff('admin', (): InferenceAnswer => {
      // `start` throws while the server is still stopping. Caught here, the reason reaches staff
      // as an answer with `ok: false`.
      try {
        return { ok: true, message: act() };
      } catch (error) {
        return { ok: false, error: (error as Error).message };
      }
    });

  return {
    'GET /sys-admin/deployment': staff('admin', () => deploymentAt(Date.now(), pod.startedAt)),
    'POST /sys-admin/deployment/restart': staff('admin', () => {
      // Puts `startedAt` four seconds ahead, so the deployment shows an uptime of 0 until that
      // time has passed.
      pod.restart();
      return { restarting: true };
    }),
    'GET /sys-admin/utilization': staff('admin', () => utilizationAt(Date.now())),
    'GET /sys-admin/logs': staff('admin', ({ query }) => {
      // One reading of the clock for both, so that the history ends where the log's day ends.
      const now = Date.now();
      return serverLog(historyOf(world, now), now, {
        level: LOG_LEVELS.find((level) => level === query.get('level')) ?? '',
        text: textIn(query.get('q'), MOST_TEXT),
        failuresOnly: query.has('failures'),
      });
    }),
    'GET /sys-admin/inference': staff('admin', () => inference.status),
    'POST /sys-admin/inference/start': action(() => inference.start()),
    'POST /sys-admin/inference/stop': action(() => inference.stop()),
    'POST /sys-admin/inference/force-cold': action(() => inference.forceCold(true)),
    'POST /sys-admin/inference/route-locally': action(() => inference.forceCold(false)),
    'POST /sys-admin/inference/test': staff('admin', () => inference.test()),
  };
}
