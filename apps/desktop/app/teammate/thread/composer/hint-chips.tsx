// What is worth asking next. A press puts it into the field.
import { FileText, Folder } from 'lucide-react';
import { type ReactNode, useMemo } from 'react';
import { Chip } from '../../../core/kit/controls/chip.tsx';
import { useParserWarm } from '../../parser-warm/use-parser-warm.ts';
import type { ComposerProps } from './composer.tsx';
import { fillDraft } from './drafts.ts';
import { examplesFor } from './examples.ts';
import { hintsFor } from './hints.ts';

export function HintChips({ env, items, hasDock, isBlocked }: Omit<ComposerProps, 'onAsked'>): ReactNode {
  const { t, locale, th, tm } = env;
  // `hintsFor` reads earlier asks with the parser to find their neighbours, so a thread with sent
  // asks waits until it is warm. A thread with nothing sent or received gets its folders before
  // that step and needn't wait.
  const isWarm = useParserWarm();
  // `files` is a dependency below because a slot that becomes ready or fails changes what is
  // offered.
  const { files, folders } = tm.state;
  // biome-ignore lint/correctness/useExhaustiveDependencies: `t` is another one at each turn, its words follow the locale.
  const group = useMemo(
    () =>
      isWarm || !th.sent.length
        ? hintsFor({
            th,
            items,
            hasDock,
            isBlocked,
            examples: examplesFor(th, tm.state),
            files,
            t,
            locale,
            now: new Date(),
          })
        : null,
    [isWarm, th, items, hasDock, isBlocked, files, folders, locale],
  );
  // Null while the parser warms up as well as when there is nothing to offer; the row then takes
  // no place.
  if (!group) return null;
  return (
    <div className="tt-hints" role="group" aria-label={group.label}>
      <span aria-hidden="true">{group.label}</span>
      {group.chips.map((hint) => {
        const Icon = hint.icon === 'folder' ? Folder : FileText;
        // A press fills the field and sends nothing. The title shows the whole ask, since the
        // label may be shorter, and `bdi` keeps a name in another writing direction from
        // reordering the icon.
        return (
          <Chip key={hint.text} title={hint.text} onClick={() => fillDraft(th.key, hint.text)}>
            <Icon size={14} aria-hidden="true" /> <bdi>{hint.label}</bdi>
          </Chip>
        );
      })}
    </div>
  );
}
