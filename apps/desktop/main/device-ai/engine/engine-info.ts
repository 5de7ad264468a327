// What a running engine tells about itself and its model.
import { createHash } from 'node:crypto';
import { readFile } from 'node:fs/promises';
import { endsInReasoning } from '../layout/reasoning.ts';
import { applyTemplate } from './connection/client.ts';
import type { EngineInfo } from './connection/engine-client.ts';
import type { EngineTransport } from './connection/transport.ts';

interface Props {
  total_slots: number;
  build_info: string;
  chat_template: string;
  default_generation_settings: { n_ctx: number };
}

export async function readEngineInfo(
  transport: EngineTransport,
  kvType: string,
  modelHash: string,
  probePromptPath?: string,
): Promise<EngineInfo> {
  const props = (await transport.ask('/props')) as Props;
  const probe = probePromptPath && (await readFile(probePromptPath, 'utf8').catch(() => ''));
  return {
    slots: props.total_slots,
    ctxPerSlot: props.default_generation_settings.n_ctx,
    kvType,
    // It is always started so.
    flashAttention: true,
    build: props.build_info,
    modelSha256: modelHash,
    chatTemplateSha256: createHash('sha256').update(props.chat_template).digest('hex'),
    opensReasoning: await opensReasoning(transport, probe?.trim() || 'How much is two and three?'),
  };
}

/** Whether an answer begins inside the model's thoughts, although it was told not to think. */
async function opensReasoning(transport: EngineTransport, probe: string): Promise<boolean> {
  try {
    return endsInReasoning(await applyTemplate(transport, [{ role: 'user', content: probe }]));
  } catch {
    // A template that can't do this much has no such part that we know of.
    return false;
  }
}
