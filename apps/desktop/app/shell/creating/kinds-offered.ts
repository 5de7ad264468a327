// What people can have made in this window.
import { aiCallOffered } from '../../core/ai/ai-gate.ts';
import { inPrivateMode } from '../../core/ai/ai-routing.ts';
import type { CreateKindKey } from '../../core/kinds/kinds.ts';

/** This computer's own model makes no sheets, and needs engines for pictures and sound. */
export function kindsOffered(): CreateKindKey[] {
  if (!inPrivateMode()) return ['document', 'presentation', 'sheet', 'webpage', 'form'];
  return [
    ...(['document', 'presentation', 'webpage', 'form'] as const),
    ...(aiCallOffered('image-gen.draw') ? (['image'] as const) : []),
    ...(aiCallOffered('audio.record') ? (['audio'] as const) : []),
  ];
}
