// Hands what is attached to the composer over to one run.
import { translateStandalone } from '../../core/words/translate.ts';
import { activeWorkspace } from '../../core/workspace/active-workspace.ts';
import { listMaterials } from '../../create/materials/materials.ts';
import { addAILogEntry } from '../ai-runs/activity-log.ts';
import { attachments, setAttachments } from './flow/attachments.ts';

export interface RunMaterials {
  materialIds?: string[];
  wsSlug?: string;
  /** How many things the person attached, also those that are no materials yet. */
  attachmentsDeclared?: number;
}

export async function consumeAttachedMaterials(extraIds: readonly string[] = []): Promise<RunMaterials> {
  const here = activeWorkspace.get()?.slug;
  if (here) await attachments.get().held?.moveInto(here);
  const { ids, wsSlug, held } = attachments.get();
  const materialIds = [...new Set([...ids, ...extraIds])];
  const attachmentsDeclared = materialIds.length + (held?.count ?? 0);
  const known = { ...(wsSlug && { wsSlug }), ...(attachmentsDeclared > 0 && { attachmentsDeclared }) };
  if (materialIds.length === 0 || !wsSlug) return known;

  setAttachments({ ids: [], lastRun: materialIds });
  const materials = await listMaterials(wsSlug).catch(() => []);
  const names = materialIds.flatMap((id) => materials.find((one) => one.id === id)?.originalFileName ?? []);
  const count = materialIds.length;
  const content = translateStandalone('materials.groundingLine', { count, names: names.join(', ') || count });
  addAILogEntry({ type: 'system', source: 'panel', content });
  return { materialIds, ...known };
}
