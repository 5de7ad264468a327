// What else could be made, as a sentence in which each kind is a button.
import type { ReactNode } from 'react';
import { track } from '../../core/analytics/track.ts';
import { type CreateKindKey, kindLabelKey, kindPromptKey } from '../../core/kinds/kinds.ts';
import { listParts } from '../../core/words/lists.ts';
import { useTranslation } from '../../core/words/provider.tsx';

export interface ContentTypeChipsProps {
  also: readonly CreateKindKey[];
  locale: string;
  /** The screen's name in the statistics. */
  surface: string;
  onPick(prompt: string, kind: CreateKindKey): void;
}

export function ContentTypeChips(props: ContentTypeChipsProps): ReactNode {
  const { also, locale, surface, onPick } = props;
  const { t } = useTranslation();
  const parts = listParts(
    also.map((kind) => t(kindLabelKey(kind))),
    locale,
  );
  const pick = (kind: CreateKindKey) => {
    track('surface_visited', { properties: { surfaceTag: `${surface}-also-${kind}` } });
    onPick(t(kindPromptKey(kind)), kind);
  };
  return (
    <>
      {parts.map((part, at) => {
        const key = `${at}`;
        if (part.type === 'literal') {
          // A comma stays with the word before it.
          const before = parts[at - 1];
          const text = before?.type === 'element' ? part.value.replace(/^\S+/, '') : part.value;
          return text && <Separator key={key} text={text} />;
        }
        const kind = also[part.index]!;
        const next = parts[at + 1];
        const closing = next?.type === 'literal' ? (/^\S+/.exec(next.value)?.[0] ?? '') : '';
        return (
          <span key={key} className="lxh-also-w">
            <button
              type="button"
              className="lxh-also-b"
              data-skip-tap-target=""
              data-testid={`home-also-${kind}`}
              onClick={() => pick(kind)}
            >
              {part.value}
            </button>
            {closing && <Separator text={closing} />}
          </span>
        );
      })}
    </>
  );
}

function Separator({ text }: { text: string }): ReactNode {
  return <span className="lxh-also-sep">{text}</span>;
}
