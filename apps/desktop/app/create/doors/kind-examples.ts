// What could be asked of each kind.
import type { CreateKindKey } from '../../core/kinds/kinds.ts';
import type { Translate } from '../../core/words/translate.ts';

/** Of all kinds in turn when none is chosen. */
export function kindExamples(kind: CreateKindKey | null, t: Translate): string[] {
  if (kind) return listed(`kinds.${kind}.examples`, t);
  const each = (['document', 'presentation', 'webpage', 'form'] as const).map((one) => kindExamples(one, t));
  return each[0]!.flatMap((_, at) => each.flatMap((ideas) => ideas[at] ?? []));
}

function listed(key: string, t: Translate): string[] {
  const text = t(key);
  return text === key
    ? []
    : text
        .split('|')
        .map((idea) => idea.trim())
        .filter(Boolean);
}
