// The colours and typefaces that a design can have.
import { type KeyboardEvent, type ReactNode, useId } from 'react';
import type { KitColourOption, KitThemeOptions, ThemeChoice } from '#shared/service/designs.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { familiesOf, useFontFaces } from './font-faces.ts';
import './kits.css';
import { CheckGlyph } from './mini-slide.tsx';
import { inkOn } from './theme-choice.ts';

/**
 * The choice is held by the parent: a press only reports the new one, and the marks move when it
 * comes back as a prop.
 */
export interface KitCustomizeProps {
  options: KitThemeOptions;
  choice: ThemeChoice | undefined;
  /** `via` names the control: "colour", "own-colour" or "font". */
  onChange(choice: ThemeChoice, via: string): void;
}

/**
 * The id of the option that leaves the design as it is. A field that is missing from the choice
 * means the same.
 */
const OWN = 'default';

/**
 * Two radio groups over one choice. Each press copies the choice and replaces only its own field,
 * so a new colour keeps the font. Either group has a single tab stop, and moveChoice handles the
 * arrows within it.
 */
export function KitCustomize({ options, choice, onChange }: KitCustomizeProps): ReactNode {
  const { t } = useTranslation();
  const [coloursId, fontsId] = [useId(), useId()];
  useFontFaces(options);
  const { colour = OWN, font = OWN } = choice ?? {};
  return (
    <div className="kd-customize">
      <span id={coloursId}>{t('templatePicker.theme.colours')}</span>
      <div className="kd-colours" role="radiogroup" aria-labelledby={coloursId} onKeyDown={moveChoice}>
        {options.colours.map((option) => {
          const { id } = option;
          // With an own colour such as '#aa0011' no option is on. The tab stop then goes to the
          // original, as otherwise Tab would reach none of these buttons.
          const isOn = id === colour;
          // An id without a translation is shown as words made from the id itself.
          const name = t(`templatePicker.colour.${id}`, { defaultValue: nameOf(id) });
          return (
            <button
              key={id}
              type="button"
              role="radio"
              aria-checked={isOn}
              aria-label={name}
              title={name}
              tabIndex={isOn || (colour.startsWith('#') && id === OWN) ? 0 : -1}
              data-testid="kit-theme-colour"
              data-colour={id}
              data-original={id === OWN ? '1' : '0'}
              style={{ '--sw': fillOf(option), color: inkOn(option.swatch) } as React.CSSProperties}
              onClick={() => onChange({ ...choice, colour: id }, 'colour')}
            >
              {isOn && <CheckGlyph />}
              {id === OWN && <small>{t('templatePicker.theme.original')}</small>}
            </button>
          );
        })}
        <OwnColour
          value={colour.startsWith('#') ? colour : null}
          from={options.colours[0]?.swatch}
          onPick={(own) => onChange({ ...choice, colour: own }, 'own-colour')}
        />
      </div>
      <span id={fontsId}>{t('templatePicker.theme.fonts')}</span>
      <div className="kd-fonts" role="radiogroup" aria-labelledby={fontsId} onKeyDown={moveChoice}>
        {options.fonts.map((option) => {
          const { id, display, body } = option;
          const isOn = id === font;
          // The sample and the name are both set in the typeface of the titles. The small line
          // names that of the body only where it differs; otherwise a no-break space holds its
          // place.
          const families = familiesOf(option);
          return (
            <button
              key={id}
              type="button"
              role="radio"
              aria-checked={isOn}
              tabIndex={isOn ? 0 : -1}
              data-testid="kit-theme-font"
              data-font={id}
              data-original={id === OWN ? '1' : '0'}
              onClick={() => onChange({ ...choice, font: id }, 'font')}
            >
              <b style={{ fontFamily: families }} aria-hidden="true">
                Aa
              </b>
              <span style={{ fontFamily: families }}>{display}</span>
              <small>
                {id === OWN ? t('templatePicker.theme.original') : body === display ? '\u00a0' : body}
              </small>
              {isOn && <CheckGlyph />}
            </button>
          );
        })}
      </div>
    </div>
  );
}

/** What fills a colour option: its swatches side by side, like a cake. */
export function fillOf({ swatch, swatches = [] }: KitColourOption): string {
  // Without a list, the single swatch fills the whole option.
  if (swatches.length === 0) return swatch;
  // Three swatches get 120 degrees each: the second runs from 120deg to 240deg. Each part begins
  // where the last one ends, so the edges are sharp and don't blend.
  const share = 360 / swatches.length;
  return `conic-gradient(${swatches.map((part, at) => `${part} ${at * share}deg ${(at + 1) * share}deg`).join()})`;
}

/**
 * Stands in the colour group but is no radio button: it counts as chosen when there is a value,
 * and the arrows of the group pass it by.
 */
function OwnColour(props: { value: string | null; from?: string; onPick(colour: string): void }): ReactNode {
  const { value, from, onPick } = props;
  const { t } = useTranslation();
  const name = t('templatePicker.theme.ownColour');
  // A colour input takes only '#' and six hex digits, and shows black for other text. A swatch
  // like '#fff' or a missing one is therefore replaced. This is merely where the picker starts;
  // nothing is chosen until it reports a change.
  const first = /^#[\da-f]{6}$/i.test(from ?? '') ? from! : '#0c716b';
  return (
    <label
      className="kd-own"
      title={name}
      data-on={value ? '' : undefined}
      style={value ? { background: value } : undefined}
    >
      <input
        type="color"
        aria-label={name}
        data-testid="kit-theme-own"
        value={value ?? first}
        onChange={(event) => onPick(event.target.value)}
      />
      {value && (
        <span style={{ color: inkOn(value) }}>
          <CheckGlyph />
        </span>
      )}
    </label>
  );
}

/** The arrows go through a group of options, and choose on the way. */
function moveChoice(event: KeyboardEvent<HTMLElement>): void {
  const { key, currentTarget } = event;
  // Right and left follow the reading direction: where text runs from right to left, ArrowLeft
  // goes to the next option. Up and down stay the same.
  const rtl = getComputedStyle(currentTarget).direction === 'rtl';
  const step = { ArrowDown: 1, ArrowUp: -1, ArrowRight: rtl ? -1 : 1, ArrowLeft: rtl ? 1 : -1 }[key];
  // Other keys, such as Tab, keep their usual effect.
  if (!step) return;
  const options = [...currentTarget.querySelectorAll<HTMLElement>('[role="radio"]')];
  const now = options.indexOf(document.activeElement as HTMLElement);
  // The focus is on the own-colour input, which needs the arrows for itself.
  if (now === -1) return;
  // Keeps the page from scrolling with the arrow, and handlers further out from acting on the same
  // key.
  event.preventDefault();
  event.stopPropagation();
  // Goes round at both ends. Adding the length matters going back, as a remainder can be negative:
  // of five, from 0 back is (0 - 1 + 5) % 5 = 4, and from 4 on is 10 % 5 = 0.
  const next = options[(now + step + options.length) % options.length]!;
  // Focus goes first and works in spite of tabIndex -1. The click then runs the button's own
  // handler, so arrows and pointer report a choice in the same way.
  next.focus();
  next.click();
}

function nameOf(id: string): string {
  // 'sea-green' becomes 'Sea green'. With the u flag the dot takes a whole character, even one
  // made of two code units.
  return id.replaceAll('-', ' ').replace(/^./u, (first) => first.toUpperCase());
}
