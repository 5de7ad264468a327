// The two things that a video made of slides asks this computer's own model: how the slides move, and what a narrator says.
// Who asks writes the task and reads the answer.
import { type DeviceCallId, routingManifest } from '#shared/device-ai/routing/manifest.ts';
import { AskFailure, askModel, wholeEntries } from '../jobs/ask-model.ts';
import type { DeviceRouteHandler } from '../registry.ts';
import type { DeviceRoutes, DeviceTaskTools } from '../routes/task-tools.ts';
import { MOTION_DESIGN_SCHEMA, SPOKEN_SCRIPT_SCHEMA } from './create-schemas.ts';

/**
 * A task of exactly this length still passes; a longer one gets a 400 before the model is asked.
 */
export const MAX_MOTION_TASK_CHARS = 40_000;
const ANSWER_MAX = 80_000;

interface VideoJob {
  call: DeviceCallId;
  prompt: string;
  schema: object;
  tag: string;
}

export function videoMotionRoutes(tools: DeviceTaskTools): DeviceRoutes {
  return {
    '/ai/slides-video/motion': run(tools, {
      call: 'slides-video.motion',
      prompt: 'slides-video/motion',
      tag: 'video-motion',
      schema: MOTION_DESIGN_SCHEMA,
    }),
    '/ai/slides-video/script': run(tools, {
      call: 'slides-video.script',
      prompt: 'slides-video/script',
      tag: 'video-script',
      schema: SPOKEN_SCRIPT_SCHEMA,
    }),
  };
}

/**
 * Both routes share this handler and differ only in the job. `tag` serves both as the key of the
 * question and as the name in the log.
 */
function run(tools: DeviceTaskTools, { call, prompt, schema, tag }: VideoJob): DeviceRouteHandler {
  return async ({ task }, { owner, signal }) => {
    if (typeof task !== 'string' || !task || task.length > MAX_MOTION_TASK_CHARS)
      return answer(400, { statusCode: 400, message: 'task' });
    const began = Date.now();
    // Apart from the caller's signal, so that `signal.aborted` further down still tells whether
    // the caller gave up, and not that the answer grew too long.
    const tooLong = new AbortController();
    try {
      const raw = await askModel(tools, {
        role: 'edit',
        key: tag,
        owner,
        task,
        schema,
        ...routingManifest.calls[call].device,
        system: tools.prompts.build(prompt),
        signal: AbortSignal.any([signal, tooLong.signal]),
        // Looks at the length of the text as handed over and adds nothing up between calls.
        onText: (text) => {
          if (text.length > ANSWER_MAX) tooLong.abort();
        },
      }).catch(wholeEntries);
      // Logs the length and the time, never the words.
      tools.log.info(`[${tag}-device] chars=${raw.length} ms=${Date.now() - began}`);
      return answer(200, { raw });
    } catch (error) {
      // Only failures of the asking become answers here; any other error goes on to whoever called
      // the handler.
      if (!(error instanceof AskFailure)) throw error;
      const { code } = error;
      if (code === 'too_large') return answer(413, { unavailable: code });
      if (code === 'device') return answer(502, { unavailable: 'device' });
      // Every code that is left ends here as a 503, and the caller's signal alone decides between
      // the two words.
      return answer(503, { unavailable: signal.aborted ? 'cancelled' : 'busy' });
    }
  };
}

const answer = (status: number, body: object) => ({ status, body: JSON.stringify(body) });
