// What the panel has found: names while a name is typed, otherwise files.
import { type ReactNode, useRef } from 'react';
import type { MineHost } from '#shared/teammate/records/mine.ts';
import type { Translate } from '../../../../core/words/translate.ts';
import { DriveWhichLine } from '../../drives/drive-lines.tsx';
import { PanelDrives } from '../../drives/panel-drives.tsx';
import { openMenuFor } from '../../menu/open-menu.ts';
import { isMyself } from '../../people/destination.ts';
import { AllList } from '../../results/all/all-list.tsx';
import { toggled } from '../../results/all/open-set.ts';
import { WholeSetButton } from '../../results/all/whole-set-button.tsx';
import { ResultRow } from '../../results/rows/result-row.tsx';
import { useRowGlide } from '../../results/rows/use-row-glide.ts';
import { cutView } from '../../words/cut-view.ts';
import { glanceCount } from '../../words/glance.ts';
import { FacesRow } from '../faces-row.tsx';
import type { PanelState } from '../use-panel.ts';
import { AboveRows, useTold } from './above-rows.tsx';
import { MoreFolders } from './more-folders.tsx';
import { keyOfName, NameRow } from './name-rows.tsx';

/**
 * Draws the body of the panel from the state in panel: the whole set of a kind if one is open,
 * otherwise names while one is typed, otherwise files. Names and files share one listbox, and the
 * chosen key marks a row in either. What surrounds the rows depends on whether the line is empty,
 * a name is being typed or files were found. Presses go back to panel and summon, which hold the
 * state; nothing is stored here but the reference to the box.
 */
export interface PanelListProps {
  t: Translate;
  locale: string;
  mine: MineHost | undefined;
  panel: PanelState;
  listId: string;
  idOf(key: string): string;
  /** Answers from before then may be covered. */
  concealBefore?: number;
  /** What had the keyboard is gone: the line gets it. */
  onLeft(): void;
}

export function PanelList(props: PanelListProps): ReactNode {
  const { t, locale, mine: own, panel, listId, idOf, concealBefore, onLeft } = props;
  const { summon, isHome, nameRows, files, chosen, choose, picked, layers } = panel;
  const { mine, dest, d } = summon;
  // Names win over everything below: while there are any, files, headings, drives and offers of
  // folders are all held back.
  const isNaming = nameRows.length > 0;
  // cut.more is the number of files held back behind the "more" button. With 8 rows shown and 12
  // held back, WholeSetButton is told 20.
  const cut = cutView(mine?.all ?? [], mine?.cut, mine?.more ?? false);
  const isFound = !isNaming && !isHome && files.length > 0;
  // The line is emptied, not the call left out, when one's own files shouldn't answer: on the
  // empty panel, while a name is typed, or when the words go to somebody. The hooks within must
  // run at each render.
  const told = useTold(own, isHome || isNaming || panel.asks ? '' : summon.query, mine?.complete === true);
  // Having no rows isn't enough to count as missed. Until mine.complete is true, files may still
  // turn up, and offering more folders would be too early.
  const isMissed = !isHome && !isNaming && !panel.asks && files.length === 0 && mine?.complete === true;
  // While nothing is picked, rows get isPicked undefined instead of false, and the listbox isn't
  // announced as one with multiple selection.
  const isSeveral = picked.refs.length > 0;
  // The heading is counted only from the refined stage, as earlier rows may still change. It is
  // drawn for more than one file.
  const glance = isFound && mine?.stage === 'refined' ? glanceCount(mine.glance, files) : null;
  const box = useRef<HTMLDivElement>(null);
  // The refs are joined into one string, so a new array with the same files in the same order
  // gives an equal value. On the empty panel, null stands in for the number and stage of the
  // answer.
  useRowGlide(box, files.map(({ ref }) => ref).join(), isHome ? null : `${mine?.seq} ${mine?.stage}`);
  // This return has to stay below all the hooks, or opening a set would change how many of them
  // run. The key gives another set a fresh AllList, without the state of the one before. Rows can
  // be toggled only where the panel can send.
  if (layers.whole && own) {
    return (
      <AllList
        key={layers.whole.key}
        t={t}
        locale={locale}
        mine={own}
        set={layers.whole}
        onToggle={
          panel.canSend
            ? (row) => panel.setLayers({ ...layers, whole: toggled(layers.whole!, row) })
            : undefined
        }
        onOpen={(ref) => void panel.open(ref)}
        onBack={panel.back}
        onLeft={onLeft}
      />
    );
  }
  // Both status elements stay in place and only change their text, because a screen reader may
  // miss a live region that appears together with its words. The visible one is empty as soon as
  // names, files, an answer or sent files are there. On a row, a press opens the file only if
  // picked.press hasn't taken it for picking.
  return (
    <>
      {!isNaming && isHome && isMyself(dest) && (
        <FacesRow t={t} d={d} onPick={(person) => summon.pick({ person })} />
      )}
      {!isNaming && isHome && files.length > 0 && <h3>{t('teammate.w3.summon.home.recent')}</h3>}
      {own && !isNaming && !isHome && (
        <AboveRows
          t={t}
          locale={locale}
          own={own}
          panel={panel}
          told={told}
          cut={cut}
          concealBefore={concealBefore}
          onLeft={onLeft}
        />
      )}
      {!isNaming && !isHome && (
        <PanelDrives t={t} locale={locale} mine={own} drives={mine?.drives} places={panel.places} />
      )}
      {glance && glance.n > 1 && <h3>{t(`teammate.w3.summon.glance.${glance.noun}`, { n: glance.n })}</h3>}
      <div
        ref={box}
        id={listId}
        role="listbox"
        aria-multiselectable={isSeveral || undefined}
        aria-label={t('teammate.w3.summon.results')}
      >
        {nameRows.map((name) => {
          // The same key serves React, the DOM id and the choice. It must come from keyOfName, as
          // chosen does for names, or no row would be marked.
          const key = keyOfName(name);
          return (
            <NameRow
              key={key}
              t={t}
              name={name}
              id={idOf(key)}
              isChosen={key === chosen}
              place={placeOf(name)}
              onChoose={() => choose(key)}
              onPick={() => summon.pick(name)}
            />
          );
        })}
        {!isNaming &&
          files.map((row) => (
            <ResultRow
              key={row.ref}
              t={t}
              row={row}
              id={idOf(row.ref)}
              mine={own}
              ask={summon.query}
              isChosen={row.ref === chosen}
              isPinned={panel.finds.isPinned(row.ref)}
              isPicked={isSeveral ? picked.refs.includes(row.ref) : undefined}
              onChoose={() => choose(row.ref)}
              onPress={(event) => picked.press(row.ref, event) || void panel.open(row.ref)}
              onMenu={(event) => openMenuFor(panel, row.ref, event)}
              onGrab={panel.grab && (() => panel.grab!(row.ref))}
              send={
                isMyself(dest) || !own?.send
                  ? undefined
                  : { label: t('teammate.w3.summon.send'), onSend: () => void panel.direct.send(row, dest) }
              }
            />
          ))}
      </div>
      {isFound && panel.places.places.length > 1 && (
        <DriveWhichLine t={t} row={files.find(({ ref }) => ref === chosen)} />
      )}
      {isFound && own && mine && (
        <WholeSetButton
          t={t}
          locale={locale}
          own={own}
          mine={mine}
          shown={files.length + cut.more}
          onOpen={(whole) => panel.setLayers({ ...layers, whole: { ...whole, out: [] } })}
        />
      )}
      {isFound && cut.more > 0 && (
        <button type="button" className="sm-more" onClick={() => summon.expand(true)}>
          {t('teammate.w3.summon.more', { n: cut.more })}
        </button>
      )}
      <p className="sm-say" role="status">
        {isNaming || told.answer || told.sent || files.length > 0 ? '' : wordsFor(t, panel)}
      </p>
      {isHome && !isNaming && own && <MoreFolders t={t} mine={own} onLeft={onLeft} />}
      {isMissed && own && (
        <MoreFolders t={t} mine={own} isMissed onLeft={onLeft} onAdded={summon.searchAgain} />
      )}
      <span className="ds-hidden-text" role="status">
        {isFound && mine?.stage === 'refined' && countWords(t, files.length)}
      </span>
    </>
  );

  // Gives the text that tells people of the same name apart. Teams get none.
  function placeOf(name: (typeof nameRows)[number]): string | undefined {
    if (!('person' in name)) return undefined;
    const { person } = name;
    // The person is in d.people too, so a unique name counts 1. With two people called the same
    // the count is 2, and the place is the first team in d.teams to which this person belongs, or
    // undefined if there is none.
    const isAlone = d.people.filter((one) => one.name === person.name).length < 2;
    return isAlone
      ? undefined
      : d.teams.find(({ workspaceId }) => person.workspaceIds.includes(workspaceId))?.name;
  }
}

/** Said once for each text: the first, quick answer is still to grow. */
function countWords(t: Translate, n: number): string {
  // One file has its own wording without a number; any other count is put into the general one.
  return n === 1 ? t('teammate.w3.summon.found_one') : t('teammate.w3.summon.found', { n });
}

/** In place of rows. That there are none is only said when it is sure. */
function wordsFor(t: Translate, { summon, asks, isHome, isAnswered, isOpening }: PanelState): string {
  // The order decides which words win: a failure is told before the wait for the program, and both
  // before the words for an empty line.
  if (summon.isFailed) return t('teammate.w3.summon.failed');
  if (isOpening) return t('teammate.w3.summon.opening');
  if (isHome) return t(asks ? 'teammate.w3.summon.home.asks' : 'teammate.w3.summon.home.empty');
  // Rows of an earlier text say nothing about the present one, so the line stays empty until its
  // answer is there. After that, "nothing" is said only of a complete answer, and "reading" until
  // then.
  if (!isAnswered || !summon.mine) return '';
  return t(summon.mine.complete ? 'teammate.w3.summon.nothing' : 'teammate.w3.summon.reading');
}
