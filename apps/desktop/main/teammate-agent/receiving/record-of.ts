// What is noted of a delivery whose stream is proven.
import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import type { FrameReadResult } from '#shared/crypto/stream/frame-reader.ts';
import { sanitizeFileName } from '#shared/crypto/stream/safe-file-name.ts';
import type { DeliveryState } from '#shared/teammate/routes.ts';
import { isAnswerOf, parseAnswer } from '#shared/teammate/sealed/answer.ts';
import { AgentError } from '../agent-error.ts';
import type { KeptFile } from './into-downloads.ts';

export async function recordOf(
  deliveryId: string,
  state: DeliveryState,
  { manifest, header }: FrameReadResult,
  place: string,
): Promise<KeptFile> {
  const { askId, targetId, ownerId } = state;
  const facts = {
    deliveryId,
    askId,
    from: ownerId,
    receivedAt: new Date().toISOString(),
    savedPath: null,
    canOpen: false,
  };
  const isOption = 'of' in header && Number(header.of) > 1;
  const about = isOption ? { ...facts, optionFor: targetId } : facts;
  if (manifest.kind === 'answer') {
    const answer = parseAnswer(await readFile(join(place, '0')));
    if (!answer || !isAnswerOf(answer, state)) throw new AgentError('CORRUPT', 422);
    return { ...about, name: '', type: 'application/json', sizeBytes: 0, answer };
  }
  const entries = manifest.entries.map(({ name, type, size, role, sha256 }): KeptFile => {
    return { ...about, name: sanitizeFileName(name), type, sizeBytes: size, role, sha256, isLanding: true };
  });
  const [first] = entries;
  return entries.length === 1 ? first! : { ...first!, sizeBytes: sum(entries), entries };
}

/** The service could have put another delivery in its place. */
export function checkBinding({ header }: FrameReadResult, { askId, targetId }: DeliveryState): void {
  const said = 'file' in header ? header.file : header;
  if (said.askId !== askId || said.targetId !== targetId) throw new AgentError('WRONG_ASK', 409);
}

const sum = (files: readonly { sizeBytes: number }[]) =>
  files.reduce((all, { sizeBytes }) => all + sizeBytes, 0);
