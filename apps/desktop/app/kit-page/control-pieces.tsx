/*
 * Lays out buttons, chips, fields and menu rows in their various states side by side, so that they
 * can be compared without touching them. States that come from a pointer or a key are imitated by
 * a `data-show` attribute, while busy, chosen and disabled go in as ordinary props. ControlPieces
 * places the rows and passes fixed samples down; SampleSegments alone keeps React state here.
 * Field and MenuRow put shared class names on plain elements and pass the state attributes through
 * to them.
 */
import { Copy, Crop, Ellipsis, FolderInput, Plus, Trash2, Type } from 'lucide-react';
import { type ReactNode, useState } from 'react';
import { Button, type ButtonProps, IconButton } from '../core/kit/controls/button.tsx';
import { Chip } from '../core/kit/controls/chip.tsx';
import { LanguageList } from '../core/kit/controls/language-list.tsx';
import { Segments } from '../core/kit/controls/segments.tsx';
import { QuietGhost, QuietPrimary } from '../core/kit/dialogs/quiet-dialog.tsx';
import { KitRow } from './kit-row.tsx';

/**
 * Each look gets a row of its own with the same six buttons, so a look added here is shown in all
 * six states. It is the React key as well, so it must not repeat.
 */
const LOOKS: ButtonProps['look'][] = ['primary', 'outline', 'plain', 'danger'];

/**
 * `data-show` can hold two words, as in "hover pressed", because a pressed button is also under
 * the pointer. The checkbox and the fields use default values, so they can be changed by hand
 * although no state is kept for them here.
 */
export function ControlPieces(): ReactNode {
  return (
    <>
      {LOOKS.map((look) => (
        <KitRow
          key={look}
          name={`${look}: at rest, under the pointer, pressed, by keyboard, busy, not available`}
        >
          <Button look={look}>Save</Button>
          <Button look={look} data-show="hover">
            Save
          </Button>
          <Button look={look} data-show="hover pressed">
            Save
          </Button>
          <Button look={look} data-show="focus">
            Save
          </Button>
          <Button look={look} busy>
            Save
          </Button>
          <Button look={look} disabled>
            Save
          </Button>
        </KitRow>
      ))}
      <KitRow name="With icons: open, chosen">
        <Button look="primary">
          <Plus size={16} />
          New
        </Button>
        <IconButton label="More">
          <Ellipsis size={18} />
        </IconButton>
        <IconButton label="More, open" aria-expanded>
          <Ellipsis size={18} />
        </IconButton>
        <Button aria-pressed>Bold</Button>
        <IconButton label="Delete" disabled>
          <Trash2 size={18} />
        </IconButton>
      </KitRow>
      <KitRow name="In dialogs">
        <QuietGhost>Cancel</QuietGhost>
        <QuietPrimary>Save</QuietPrimary>
        <QuietPrimary data-show="focus">Save</QuietPrimary>
        <QuietPrimary data-danger="">Delete</QuietPrimary>
        <QuietPrimary disabled>Save</QuietPrimary>
      </KitRow>
      <KitRow name="Chips: at rest, under the pointer, pressed, by keyboard, chosen, small, not available">
        <Chip>Shorter</Chip>
        <Chip data-show="hover">Shorter</Chip>
        <Chip data-show="hover pressed">Shorter</Chip>
        <Chip data-show="focus">Shorter</Chip>
        <Chip isChosen>Shorter</Chip>
        <Chip small>Shorter</Chip>
        <Chip disabled>Shorter</Chip>
      </KitRow>
      <KitRow name="One of a few, and yes or no">
        <SampleSegments />
        <label>
          <input type="checkbox" defaultChecked /> Keep in sync
        </label>
      </KitRow>
      <KitRow name="Fields: empty, filled, under the pointer, by keyboard, wrong, not available">
        <Field placeholder="Name" />
        <Field defaultValue="Spring fair" />
        <Field defaultValue="Spring fair" data-show="hover" />
        <Field defaultValue="Spring fair" data-show="focus" />
        <Field defaultValue="Spring fair" aria-invalid />
        <Field defaultValue="Spring fair" disabled />
      </KitRow>
      <KitRow name="Lists to choose from, and menus">
        <LanguageList testId="kit-language" />
        <div className="ds-menu">
          <MenuRow icon={<Copy size={16} />} name="Copy" keys="Ctrl C" />
          <MenuRow icon={<FolderInput size={16} />} name="Move to …" show="hover" />
          <MenuRow icon={<FolderInput size={16} />} name="Not now" isOff />
          <hr className="ds-menu-line" />
          <MenuRow icon={<Trash2 size={16} />} name="Delete" isDanger />
        </div>
      </KitRow>
    </>
  );
}

/**
 * Keeps the chosen id and gives Segments the setter, so the choice really moves when one is
 * clicked.
 */
function SampleSegments(): ReactNode {
  // Has to be one of the ids below, or no segment would be the chosen one at the start.
  const [tool, setTool] = useState('crop');
  // The last option has no icon, to show a segment of text alone beside two with icons.
  const options = [
    { id: 'crop', label: 'Crop', Icon: Crop },
    { id: 'text', label: 'Text', Icon: Type },
    { id: 'more', label: 'More' },
  ];
  return <Segments name="Tools" options={options} chosen={tool} onChoose={setTool} />;
}

/**
 * The type adds `data-show` to the props of a normal input; like `aria-invalid` and `disabled`, it
 * goes straight to the element.
 */
function Field(props: React.ComponentProps<'input'> & { 'data-show'?: string }): ReactNode {
  // The props are spread last, so a caller's `className` or `aria-label` would replace the one set
  // here and not be joined to it.
  return <input className="ds-field" aria-label="Name" {...props} />;
}

/**
 * Imitates a row of a menu without doing anything: there is no click handler. The type "button"
 * matters if it ever stands in a form, where a button submits by default.
 */
function MenuRow(props: {
  icon: ReactNode;
  name: string;
  /**
   * Text to show at the end of the row; no key is bound by it. Without it the span is not drawn at
   * all.
   */
  keys?: string;
  /**
   * Goes into `data-show`, so "hover" gives the row that state without a pointer.
   */
  show?: string;
  isOff?: boolean;
  /**
   * False or missing becomes undefined, and React then leaves the attribute out. A plain false
   * would be written as data-danger="false", and a style that asks whether the attribute is there
   * would still match.
   */
  isDanger?: boolean;
}): ReactNode {
  return (
    <button
      type="button"
      className="ds-menu-row"
      data-show={props.show}
      data-danger={props.isDanger || undefined}
      disabled={props.isOff}
    >
      {props.icon}
      {props.name}
      {props.keys && <span className="ds-key">{props.keys}</span>}
    </button>
  );
}
