// What the insert palette holds: the commands that the menus offer for the open page, each with its picture.
import {
  AtSign,
  BookMarked,
  Calendar,
  CircleCheck,
  CircleDot,
  Code,
  Contact,
  FileText,
  Film,
  FormInput,
  Heading1,
  Heading2,
  Heading3,
  ListTree,
  MapPin,
  MessageSquarePlus,
  MousePointerClick,
  Omega,
  Quote,
  Signature,
  Stamp,
  TextInitial,
} from 'lucide-react';
import type { ReactNode } from 'react';
import { allShapes } from '#shared/draw/shapes.ts';
import type { Translate } from '../../core/words/translate.ts';
import type { MenuItem } from '../../editor/menus/menu-item.ts';
import * as documents from '../icons/document-icons.tsx';
import { BulletListIcon, NumberListIcon } from '../icons/format-icons.tsx';
import * as inserts from '../icons/insert-icons.tsx';
import { groupLabel, type InsertGroup, type InsertItem, type InsertSection } from './sections.ts';

/**
 * Spread into the lucide icons so that they come out at one size and weight. The app's own icons
 * are used without props.
 */
const SIZE = { size: 20, strokeWidth: 1.6 } as const;

/** By the ids of the menus' commands. The palette holds these, in the order of the sections, and every shape. */
const ICONS: Readonly<Record<string, ReactNode>> = {
  'format.heading1': <Heading1 {...SIZE} />,
  'format.heading2': <Heading2 {...SIZE} />,
  'format.heading3': <Heading3 {...SIZE} />,
  'insert.checklist': <documents.DocChecklistIcon />,
  'insert.bullets': <BulletListIcon />,
  'insert.numbers': <NumberListIcon />,
  'format.quote': <Quote {...SIZE} />,
  'format.code': <Code {...SIZE} />,
  'insert.divider': <documents.DocDividerIcon />,
  'insert.link': <inserts.LinkIcon />,
  'insert.characters': <Omega {...SIZE} />,

  'insert.picture': <inserts.ImageIcon />,
  'insert.video': <Film {...SIZE} />,
  'insert.sound': <inserts.AudioIcon />,
  'insert.drawing': <documents.DocDrawingIcon />,
  'insert.slides': <inserts.PresentationIcon />,
  'insert.textBox': <inserts.TextBoxIcon />,

  'insert.table': <documents.DocTableIcon />,
  'insert.equation': <documents.DocEquationIcon />,
  'insert.inlineEquation': <documents.DocInlineEquationIcon />,

  'insert.cover': <documents.DocCoverIcon />,
  'insert.contents': <documents.DocTocIcon />,
  'insert.footnote': <documents.DocFootnoteIcon />,
  'insert.caption': <documents.DocFigureCaptionIcon />,
  'insert.pageBreak': <documents.DocPageBreakIcon />,
  'insert.columnBreak': <documents.DocColumnBreakIcon />,
  'insert.header': <documents.DocRunningHeaderIcon />,
  'insert.footer': <documents.DocRunningFooterIcon />,
  'insert.pageNumbers': <ListTree {...SIZE} />,
  'insert.bookmark': <documents.DocBookmarkIcon />,
  'insert.reference': <BookMarked {...SIZE} />,
  'insert.watermark': <Stamp {...SIZE} />,
  'insert.signatureLine': <Signature {...SIZE} />,

  'insert.fileChip': <FileText {...SIZE} />,
  'insert.placeChip': <MapPin {...SIZE} />,
  'insert.placeholderChip': <AtSign {...SIZE} />,
  'insert.choiceChip': <CircleCheck {...SIZE} />,
  'insert.comment': <MessageSquarePlus {...SIZE} />,

  'insert.button': <MousePointerClick {...SIZE} />,
  'insert.textField': <inserts.InputBoxIcon />,
  'insert.longField': <TextInitial {...SIZE} />,
  'insert.boxesField': <inserts.CheckboxIcon />,
  'insert.choiceField': <CircleDot {...SIZE} />,
  'insert.listField': <inserts.DropdownIcon />,
  'insert.dateField': <Calendar {...SIZE} />,
  'insert.contactFields': <Contact {...SIZE} />,
  'insert.addressUs': <inserts.FormIcon />,
  'insert.addressIntl': <FormInput {...SIZE} />,

  'insert.arrow': <inserts.ArrowLineIcon />,
  'insert.line': <inserts.LineIcon />,
  'insert.elbowArrow': <inserts.ElbowIcon />,
  'insert.curvedArrow': <inserts.CurveIcon />,
};

/**
 * The order of the sections, and of the keys in each, is the order on the sheet once
 * `arrangeBySections` has used them. The inner arrays are spread, so each list is flat. A key that
 * no item has is passed over, and a key named in two sections goes to the first. Keys without a
 * picture above, such as 'qr' or 'booking', get no item from `insertGroups`; they show only if the
 * caller adds items with those keys.
 */
export const INSERT_SECTIONS: readonly InsertSection[] = [
  {
    labelKey: 'insert.section.text',
    fallback: 'Text',
    accent: '#0f766e',
    keys: [
      ...['format.heading1', 'format.heading2', 'format.heading3', 'insert.checklist', 'insert.bullets'],
      ...[
        'insert.numbers',
        'format.quote',
        'format.code',
        'insert.divider',
        'insert.link',
        'insert.characters',
      ],
    ],
  },
  {
    labelKey: 'insert.section.media',
    fallback: 'Pictures and media',
    accent: '#7c3aed',
    keys: [
      ...[
        'insert.picture',
        'insert.video',
        'insert.sound',
        'insert.drawing',
        'insert.slides',
        'insert.textBox',
      ],
      ...['explainer', 'gallery', 'qr'],
    ],
  },
  {
    labelKey: 'insert.section.data',
    fallback: 'Tables and equations',
    accent: '#2563eb',
    keys: ['insert.table', 'insert.equation', 'insert.inlineEquation', 'booking', 'liveData'],
  },
  {
    labelKey: 'insert.section.document',
    fallback: 'Document',
    accent: '#b45309',
    keys: [
      ...['insert.cover', 'insert.contents', 'insert.footnote', 'insert.caption', 'insert.pageBreak'],
      ...['insert.columnBreak', 'insert.header', 'insert.footer', 'insert.pageNumbers', 'insert.bookmark'],
      ...['insert.reference', 'insert.watermark', 'insert.signatureLine'],
    ],
  },
  {
    labelKey: 'insert.section.mentions',
    fallback: 'Files, places and notes',
    accent: '#be185d',
    keys: [
      ...['insert.fileChip', 'insert.placeChip', 'insert.placeholderChip', 'insert.choiceChip'],
      'insert.comment',
    ],
  },
  {
    labelKey: 'insert.section.form',
    fallback: 'Forms',
    accent: '#4d7c0f',
    keys: [
      ...['insert.button', 'insert.textField', 'insert.longField', 'insert.boxesField', 'insert.choiceField'],
      ...[
        'insert.listField',
        'insert.dateField',
        'insert.contactFields',
        'insert.addressUs',
        'insert.addressIntl',
      ],
    ],
  },
];

/**
 * These have pictures above but a group of their own. No section names them, so arranging by
 * sections leaves them together under their own heading.
 */
const LINES = ['insert.arrow', 'insert.line', 'insert.elbowArrow', 'insert.curvedArrow'];

/** `run` does a command of the menus. */
export function insertGroups(
  t: Translate,
  menus: readonly MenuItem[],
  run: (item: MenuItem) => void,
): InsertGroup[] {
  // A command that is disabled and one that the menus do not hold are both absent from this map,
  // so either way the palette has no tile for it. If two menu items share an id, the later one
  // counts.
  const offered = new Map(menus.filter(({ disabled }) => !disabled).map((item) => [item.id, item]));
  // Gives a list of one item or none, so that `flatMap` drops the commands that are not offered.
  // `look` is spread after the defaults and can replace them: a shape's `words` take the place of
  // the menu item's keywords. `onClick` comes last, so a tile runs its menu item whatever `look`
  // holds.
  const itemOf = (id: string, look: Partial<InsertItem>): InsertItem[] => {
    const item = offered.get(id);
    if (!item) return [];
    return [{ key: id, label: item.label, words: item.keywords ?? '', ...look, onClick: () => run(item) }];
  };
  // String keys such as these keep the order in which they were written, so the first group
  // follows the order of `ICONS`. The lines are taken out because they would otherwise be offered
  // twice.
  const ids = Object.keys(ICONS).filter((id) => !LINES.includes(id));
  // Each id serves three times: as the id of the group, as the `group` that its shapes carry, and
  // as the label to fall back on. The group's label also becomes the search words of its shapes,
  // so typing "arrows" where that is the label finds all shapes of the group, whatever their
  // names. A shape is offered only if the menus hold `insert.shape.` followed by its id. The
  // 'equation' here is a group of shapes, apart from the command 'insert.equation'.
  const shapes = (['shapes', 'arrows', 'callouts', 'equation'] as const).map((id) => ({
    id,
    label: groupLabel(t, id, id),
    items: allShapes()
      .filter(({ group }) => group === id)
      .flatMap((shape) => itemOf(`insert.shape.${shape.id}`, { shape, words: groupLabel(t, id, id) })),
  }));
  // Groups left without items are dropped, so no heading stands over nothing. With no menu items
  // at all the result is an empty list.
  return [
    { id: 'all', label: t('insert.title'), items: ids.flatMap((id) => itemOf(id, { icon: ICONS[id] })) },
    {
      id: 'lines',
      label: groupLabel(t, 'lines', 'Lines'),
      items: LINES.flatMap((id) => itemOf(id, { icon: ICONS[id] })),
    },
    ...shapes,
  ].filter(({ items }) => items.length > 0);
}
