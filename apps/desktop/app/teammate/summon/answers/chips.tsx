// The file and the folder that a sentence names, as chips that open them.
import { Fragment, type ReactNode } from 'react';
import type { FindRow } from '#shared/asks/records/find-row.ts';
import { type GluedPiece, glueSentence, type SentencePiece } from '../results/glue.ts';
import { CHIP_MAX, middleTrim } from '../results/middle-trim.ts';
import type { ThumbSource } from '../results/pictures/row-thumbs.ts';
import { PlaceNote } from '../results/pictures/tile-no-picture.tsx';
import { EntityChip } from './entity-chip.tsx';

type FileRow = Pick<FindRow, 'ref' | 'name' | 'folder'>;

/**
 * Passed down unchanged from the answer to every chip, so what is absent here decides which chips
 * can be pressed.
 */
export interface ChipActions {
  file(ref: string): void;
  /** Absent where no folder can be opened. */
  folder?: ((ref: string, folder: string) => void) | undefined;
  /** The folder is shown; otherwise it is searched in. */
  canReveal?: boolean;
  /** Knows where files are. */
  place?: Pick<ThumbSource, 'where'> | undefined;
}

interface ChipProps {
  row: FileRow;
  actions: ChipActions;
  size?: 'xs' | 's';
}

const LABEL_MAX = 80;
const FOLDER_MAX = 28;

/**
 * A given label may be longer than a file's name before its middle is cut. The whole name still
 * goes along, for the tooltip and the spoken label.
 */
export function FileChip({ row, actions, label, size }: ChipProps & { label?: string }): ReactNode {
  const { ref, name } = row;
  return (
    <EntityChip
      kind="file"
      label={label ? middleTrim(label, LABEL_MAX) : middleTrim(name, CHIP_MAX)}
      name={name}
      size={size}
      canReveal
      onOpen={() => actions.file(ref)}
      testId="file-chip"
    />
  );
}

/**
 * Without `canReveal` it passes "results" instead, and either one is enough for `EntityChip` to
 * make a button.
 */
export function FolderChip({ row, actions, size }: ChipProps): ReactNode {
  const { ref, folder } = row;
  const { folder: open, canReveal } = actions;
  // An empty folder name gives no chip, nor does a missing way to open it.
  if (!folder || !open) return null;
  return (
    <EntityChip
      kind="folder"
      label={middleTrim(folder, FOLDER_MAX)}
      name={folder}
      size={size}
      canReveal={canReveal}
      how={canReveal ? undefined : 'results'}
      onOpen={() => open(ref, folder)}
      testId="folder-chip"
    />
  );
}

export interface ChipSentenceProps {
  /** Puts its two arguments where the chips stand. */
  say(file: string, folder: string): string;
  /**
   * Left out, its slot in the sentence stays without a chip, though the words around it remain.
   */
  file?: FileRow & { label?: string };
  folder?: FileRow;
  actions: ChipActions;
}

type Slot = 'file' | 'folder';

/** No text has them. */
const MARKS: Readonly<Record<string, Slot>> = { '\u0001': 'file', '\u0002': 'folder' };

export function ChipSentence({ say, file, folder, actions }: ChipSentenceProps): ReactNode {
  // The brackets in the pattern make `split` keep the marks as pieces of their own; without them
  // the slots would be lost.
  const pieces = say('\u0001', '\u0002')
    .split(/([\u0001\u0002])/)
    .map((text): SentencePiece<Slot> => (MARKS[text] ? { slot: MARKS[text] } : { text }));
  return (
    <p className="sm-chips">
      {glueSentence(pieces).map((piece, at) => (
        <Fragment key={at}>{'text' in piece ? piece.text : glued(piece)}</Fragment>
      ))}
      {file && actions.place && <PlaceNote source={actions.place} fileRef={file.ref} lead=" · " />}
    </p>
  );

  // Text that belongs directly to a chip, before or after it, shares its span.
  function glued({ lead, slot, trail }: Extract<GluedPiece<Slot>, { slot: Slot }>): ReactNode {
    return (
      <span className="sm-glued">
        {lead}
        {slot === 'file' ? file && <FileChip row={file} actions={actions} label={file.label} /> : folderPart()}
        {trail}
      </span>
    );
  }

  // Where no folder can be opened, its name is still told as text. `bdi` keeps a name in another
  // writing direction from disturbing the sentence.
  function folderPart(): ReactNode {
    if (!folder) return null;
    return actions.folder ? <FolderChip row={folder} actions={actions} /> : <bdi>{folder.folder}</bdi>;
  }
}
