// Changes of a page, and elements for one, made by this computer's own model. A request begins a job and is answered at once;
// the job goes on without it, and the page's editor follows its state.
import { randomUUID } from 'node:crypto';
import { elementCallId } from '#shared/device-ai/routing/call-ids.ts';
import { type DeviceCall, routingManifest } from '#shared/device-ai/routing/manifest.ts';
import type { ElementJobInput } from '#shared/page/making/element-job.ts';
import type { InlineEditStart } from '#shared/page/making/page-edit-job.ts';
import { DeviceApiError } from '../device-api.ts';
import type { DrivenJob, DriverTools, Generate } from '../drivers/driven-job.ts';
import { driveElementCreate } from '../drivers/element-create.ts';
import { drivePageEdit } from '../drivers/page-edit.ts';
import { askModel } from '../jobs/ask-model.ts';
import type { DeviceRouteHandler } from '../registry.ts';
import { checkedQuiz, QUIZ_PROMPT } from './checked-quiz.ts';
import type { DeviceRoutes, DeviceTaskTools } from './task-tools.ts';

export function driverRoutes(tools: DeviceTaskTools): DeviceRoutes {
  return {
    '/ai/page-edit-inline': begin(tools, 'chat.page-edit-inline', (body, driver) =>
      drivePageEdit(body as unknown as InlineEditStart, driver),
    ),
    '/ai/element-create': begin(tools, null, (body, driver) =>
      driveElementCreate(body as unknown as ElementJobInput, driver),
    ),
  };
}

/** Without a call id, the body's kind of element names it. */
function begin(
  tools: DeviceTaskTools,
  callId: string | null,
  drive: (body: Record<string, unknown>, driver: DriverTools) => Promise<DrivenJob>,
): DeviceRouteHandler {
  return async (body, { owner }) => {
    const id = callId ?? elementCallId(String(body.kind), body.source);
    const calls: Readonly<Record<string, { device?: DeviceCall }>> = routingManifest.calls;
    const device = calls[id]?.device;
    if (!device) return { status: 503, body: JSON.stringify({ unavailable: 'device' }) };
    const post: DriverTools['post'] = (path, sent) => tools.post(owner, path, sent);
    try {
      const { jobId } = await drive(body, { post, generate: generateFor(tools, owner, device) });
      return { status: 201, body: JSON.stringify({ jobId }) };
    } catch (error) {
      if (!(error instanceof DeviceApiError)) throw error;
      const { status, code, reason } = error;
      return { status, body: JSON.stringify({ statusCode: status, message: reason, error: code, code }) };
    }
  };
}

function generateFor(tools: DeviceTaskTools, owner: number, device: DeviceCall): Generate {
  // In a session that others have too, the next job would end this one.
  const key = randomUUID();
  return async ({ prompt, vars, user, schema, signal, onText }) => {
    const reply = await askModel(tools, {
      role: 'edit',
      owner,
      key,
      system: tools.prompts.build(prompt, vars),
      task: user,
      ...device,
      schema,
      signal,
      onText,
    });
    return prompt === QUIZ_PROMPT ? checkedQuiz(tools, reply, { owner, signal }) : reply;
  };
}
