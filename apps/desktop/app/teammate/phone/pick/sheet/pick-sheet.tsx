// Hands photos and films to anybody who has the address, and lists the links that still run.
import { type ReactNode, useState } from 'react';
import { useTranslation } from '../../../../core/words/provider.tsx';
import { Sheet } from '../../../settings/sheets/sheet.tsx';
import type { MadePickLink } from '../make-link.ts';
import type { PickDeps } from '../pick-deps.ts';
import { hereDeps } from '../resume.ts';
import { fileSources, type PickSource, pickedFiles } from '../sources.ts';
import { FilePicker } from './file-picker.tsx';
import { LinkList } from './link-list.tsx';
import { NewLink } from './new-link.tsx';
import './pick.css';
import { ReadyLink } from './ready-link.tsx';
import { useLinks } from './use-links.ts';
import { canResume, useMakeLink } from './use-make-link.ts';

export interface PickLinkSheetProps {
  /** Without any, it begins with a file field. */
  sources: readonly PickSource[];
  title?: string;
  onMade(made: MadePickLink): void;
  onClose(): void;
  deps?: PickDeps;
}

export function OpenedPickSheet(props: Omit<PickLinkSheetProps, 'onMade'>): ReactNode {
  return <PickLinkSheet {...props} onMade={() => {}} />;
}

export function PickLinkSheet({
  sources: given,
  title = '',
  onMade,
  onClose,
  deps = hereDeps,
}: PickLinkSheetProps): ReactNode {
  const { t } = useTranslation();
  const [sources, setSources] = useState(given);
  const links = useLinks(t, deps);
  const making = useMakeLink(sources, deps, (made) => {
    onMade(made);
    void links.again();
  });
  const { made } = making;
  return (
    <Sheet
      title={t('teammate.pickLink.title')}
      lede={!made && t(canResume(sources, deps) ? 'teammate.pickLink.lede' : 'teammate.pickLink.ledeOpen')}
      testId="photo-link-sheet"
      onClose={onClose}
    >
      {made ? (
        <ReadyLink made={made} />
      ) : sources.length === 0 ? (
        <FilePicker onPicked={(files) => setSources(fileSources(pickedFiles(files)))} />
      ) : (
        <NewLink
          sources={sources}
          title={title}
          making={making}
          deps={deps}
          onAgain={given.length > 0 ? null : () => setSources([])}
        />
      )}
      <LinkList links={links} made={made} deps={deps} onOver={onClose} />
    </Sheet>
  );
}
