// Hands photos and films to anybody who has the address, and lists the links that still run.
import { type ReactNode, useState } from 'react';
import { useTranslation } from '../../../../core/words/provider.tsx';
import { Sheet } from '../../../settings/sheets/sheet.tsx';
import { begunLink, forgetBegun, keepBegun } from '../begun-link.ts';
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

/**
 * For callers with no use for the made link; the sheet still shows its address itself.
 */
export function OpenedPickSheet(props: Omit<PickLinkSheetProps, 'onMade'>): ReactNode {
  return <PickLinkSheet {...props} onMade={() => {}} />;
}

/**
 * Shows one of three bodies: the address once a link is made, the file field while nothing is
 * chosen, otherwise the form. The list of running links stays below all of them.
 */
export function PickLinkSheet({
  sources: given,
  title = '',
  onMade,
  onClose,
  deps = hereDeps,
}: PickLinkSheetProps): ReactNode {
  const { t } = useTranslation();
  // Only a choice made in this sheet is kept for the next opening; photos handed in by the caller
  // neither read nor change it.
  const isChosenHere = given.length === 0;
  // Read once, on mounting. Other `sources` passed in later don't replace the choice.
  const [sources, setSources] = useState(() => (isChosenHere ? begunLink().sources : given));
  const links = useLinks(t, deps);
  // The begun choice is forgotten only once the link exists, so a failed attempt keeps it. Asking
  // again puts the new link in the list without waiting for the next round.
  const making = useMakeLink(sources, deps, (made) => {
    if (isChosenHere) forgetBegun();
    onMade(made);
    void links.again();
  });
  const { made } = making;
  // The state changes what is shown now, and `keepBegun` what the next opening finds. An empty
  // choice leads back to the file field.
  const choose = (chosen: readonly PickSource[]): void => {
    setSources(chosen);
    keepBegun({ sources: chosen });
  };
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
        <FilePicker onPicked={(files) => choose(fileSources(pickedFiles(files)))} />
      ) : (
        <NewLink
          sources={sources}
          title={title || (isChosenHere ? begunLink().title : '')}
          making={making}
          deps={deps}
          onTitle={isChosenHere ? (typed) => keepBegun({ title: typed }) : undefined}
          onAgain={isChosenHere ? () => choose([]) : null}
        />
      )}
      <LinkList links={links} made={made} deps={deps} onOver={onClose} />
    </Sheet>
  );
}
