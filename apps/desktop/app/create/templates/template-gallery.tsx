// The gallery of ready-made pages. One press chooses a page and shows it large, the next makes it the person's own.
import { FilePlus, Search } from 'lucide-react';
import { type FormEvent, type KeyboardEvent, type ReactNode, useEffect, useId, useMemo, useState } from 'react';
import type { Template } from '#shared/service/designs.ts';
import { useAIPromptSuggestion } from '../../ai-partner/prompts/suggestions.ts';
import { trackFeature } from '../../core/analytics/feature-use.ts';
import {
  QuietDialog,
  QuietGhost,
  QuietPrimary,
  quietInputClass,
} from '../../core/kit/dialogs/quiet-dialog.tsx';
import { useArrival } from '../../core/kit/movement/arrival.ts';
import { Unread } from '../../core/kit/notices/unread.tsx';
import { useTranslation } from '../../core/words/provider.tsx';
import { loadTemplates } from './catalogue.ts';
import { ALL_TEMPLATES, hasFacet, TemplateCategoryChips, TemplateFacetChips } from './chips.tsx';
import { LazyPreview } from './lazy-preview.tsx';
import { fileNameFromTemplateName } from './make-from-template.ts';
import { PageFrame, PagePicture } from './page-preview.tsx';
import { BLANK_TEMPLATE, rankTemplatesByPrompt } from './ranking.ts';
import './template-gallery.css';

/**
 * The category is read once, as the first state: a later change of it doesn't move the shelf. The
 * slugs are compared by their content, so a caller may pass a new array at each render.
 */
export interface TemplateGalleryProps {
  /** Where the new page will lie, in the person's words. */
  place: string;
  /** The shelf that is shown first. */
  category?: string;
  /** Only these, where the catalogue has them. */
  slugs?: readonly string[];
  /** Settles when the page is there, or when it is known that it can't be. */
  onCreate(template: Template, name: string): Promise<void>;
  /** The same, and Vyr then writes it as asked. Absent where nobody can. */
  onFill?(template: Template, name: string, prompt: string): Promise<void>;
  onClose(): void;
}

/**
 * Holds the state of the whole dialog. The catalogue is filtered by shelf and facet, then ranked
 * by what was asked, and the cards show the result. Pressing a card sets the chosen template and
 * perhaps the name, and the footer hands both to onCreate or onFill. The choice outlives a change
 * of shelf, so the chosen template may be one whose card is no longer in the list.
 */
export function TemplateGallery(props: TemplateGalleryProps): ReactNode {
  const { place, onCreate, onFill, onClose } = props;
  const { t } = useTranslation();
  const { templates, isLoading, again } = useCatalogue(props.slugs);
  // An empty category counts as none given, hence || and not ??.
  const [category, setCategory] = useState(props.category || ALL_TEMPLATES);
  const [facet, setFacet] = useState<string | null>(null);
  // The prompt follows every letter, asked follows only when the PromptBox commits. Ranking by the
  // first would move the cards about while the person types.
  const [prompt, setPrompt] = useState('');
  const [asked, setAsked] = useState('');
  const [chosen, setChosen] = useState<Template | null>(null);
  const [name, setName] = useState('');
  // True once the person has typed a name of their own. From then on, choosing another template
  // leaves the name alone.
  const [isNamed, setNamed] = useState(false);
  const [isMaking, setMaking] = useState(false);
  const formId = useId();

  // Filtering comes before ranking, so a good match on another shelf doesn't show up here. Without
  // a facet the shelf passes whole.
  const shown = useMemo(() => {
    const onShelf = templates.filter(
      (template) =>
        (category === ALL_TEMPLATES || template.category === category) && (!facet || hasFacet(template, facet)),
    );
    return rankTemplatesByPrompt(onShelf, asked);
  }, [templates, category, facet, asked]);
  // The key is null while the catalogue loads, and afterwards changes with the shelf, the facet or
  // the question, the three things that rearrange the list.
  const list = useArrival<HTMLUListElement>(isLoading ? null : `${category} ${facet} ${asked}`);

  const choose = (template: Template): void => {
    trackFeature('template.pick', { variant: 'catalogue' });
    setChosen(template);
    // A template's name may hold nothing that a file name can keep: "..." gives an empty string.
    // The name that stood there before then stays.
    const own = fileNameFromTemplateName(template.name);
    if (!isNamed && own) setName(own);
  };
  const create = async (request?: string): Promise<void> => {
    // The fill button is disabled only while something is being made, so an empty name has to be
    // stopped here. The form's own button checks the same conditions before it.
    if (!chosen || !name.trim() || isMaking) return;
    setMaking(true);
    try {
      // A request without onFill, or no request at all, makes the plain page.
      await (request && onFill ? onFill(chosen, name.trim(), request) : onCreate(chosen, name.trim()));
    } finally {
      // Also runs when the making fails, so the buttons don't stay disabled and the person can try
      // again.
      setMaking(false);
    }
  };
  const submit = (event: FormEvent): void => {
    // Without this the browser would send the form itself and load the page anew.
    event.preventDefault();
    void create();
  };

  return (
    <QuietDialog
      title={t('templateGallery.title')}
      testId="template-gallery"
      width={1180}
      onClose={onClose}
      footer={
        <form id={formId} className="tg-make" onSubmit={submit}>
          <label className="tg-name">
            <span>{t('templateGallery.fileName')}</span>
            <input
              className={quietInputClass}
              autoComplete="off"
              dir="auto"
              value={name}
              placeholder={t('templateGallery.chooseFirst')}
              onChange={(event) => {
                setName(event.target.value);
                // A name of nothing but spaces counts as no name: after clearing the field, the
                // next template chosen fills it again.
                setNamed(event.target.value.trim() !== '');
              }}
            />
          </label>
          <span className="tg-where">{t('templateGallery.place', { place })}</span>
          {onFill && chosen && chosen.slug !== BLANK_TEMPLATE && prompt.trim() && (
            <QuietGhost disabled={isMaking} onClick={() => void create(prompt.trim())}>
              {t('templateGallery.fill')}
            </QuietGhost>
          )}
          <QuietPrimary type="submit" disabled={!chosen || !name.trim() || isMaking} aria-busy={isMaking}>
            {t(isMaking ? 'templateGallery.creating' : 'templateGallery.create')}
          </QuietPrimary>
        </form>
      }
    >
      <div className="tg-room" data-chosen={chosen && chosen.slug !== BLANK_TEMPLATE ? '' : undefined}>
        <div className="tg-shelf">
          <div className="tg-tools">
            <PromptBox value={prompt} category={category} onChange={setPrompt} onCommit={setAsked} />
            <TemplateCategoryChips
              templates={templates}
              active={category}
              onChange={(next) => {
                setCategory(next);
                // The facet belongs to the shelf that was left. Kept, it could filter the new
                // shelf down to nothing.
                setFacet(null);
              }}
            />
            <TemplateFacetChips templates={templates} shelf={category} active={facet} onChange={setFacet} />
          </div>
          {isLoading && <p className="tg-none">{t('templateGallery.loading')}</p>}
          {/* The catalogue itself is never empty. */}
          {!isLoading && !templates.length && <Unread failure={t('templateGallery.unread')} again={again} />}
          {templates.length > 0 && !shown.length && <p className="tg-none">{t('templateGallery.none')}</p>}
          <ul className="tg-grid" ref={list}>
            {shown.map((template) => (
              <TemplateCard
                key={template.slug}
                template={template}
                isChosen={template.slug === chosen?.slug}
                onChoose={() => choose(template)}
              />
            ))}
          </ul>
        </div>
        {chosen && chosen.slug !== BLANK_TEMPLATE && (
          <aside className="tg-large" aria-label={chosen.name}>
            <PageFrame key={chosen.slug} template={chosen} scrolls />
          </aside>
        )}
      </div>
    </QuietDialog>
  );
}

/**
 * The blank page gets an icon in place of a preview. For the others the picture is passed as a
 * function, so LazyPreview decides when it is built.
 */
function TemplateCard(props: { template: Template; isChosen: boolean; onChoose(): void }): ReactNode {
  const { template, isChosen, onChoose } = props;
  return (
    <li className="tg-card" data-ds-item="" data-chosen={isChosen || undefined}>
      {template.slug === BLANK_TEMPLATE ? (
        <div className="tg-place tg-blank">
          <FilePlus size={30} strokeWidth={1.5} aria-hidden="true" />
        </div>
      ) : (
        <LazyPreview render={() => <PagePicture template={template} />} />
      )}
      <button
        type="button"
        aria-pressed={isChosen}
        data-testid={`template-${template.slug}`}
        onClick={onChoose}
      >
        <strong>{template.name}</strong>
        <span>{template.description}</span>
      </button>
    </li>
  );
}

/** The catalogue follows what is asked when the person rests, and at once at Enter. */
function PromptBox(props: {
  value: string;
  category: string;
  onChange(value: string): void;
  /**
   * Must stay the same function between renders, as a state setter does. The timer depends on it,
   * and a new one at each render would start the wait again.
   */
  onCommit(value: string): void;
}): ReactNode {
  const { value, category, onChange, onCommit } = props;
  const { t } = useTranslation();
  const suggestion = useAIPromptSuggestion('templates', { value });
  const isAll = category === ALL_TEMPLATES;
  const general = t('gallery.aiPlaceholder');
  // A shelf has its own question where the words exist, and the general one otherwise.
  const asks = isAll ? general : t(`gallery.aiPlaceholder.${category}`, { defaultValue: general });
  // Suggestions are offered on the shelf of all templates alone. Elsewhere this is empty, which
  // also gives Tab back its usual work.
  const offered = isAll ? suggestion.placeholder : '';
  useEffect(() => {
    // Each change of the text clears the timer and starts a new one, so three letters typed 100 ms
    // apart commit once, 250 ms after the last. After Enter the timer still fires, but with the
    // same value, which changes nothing.
    const rest = setTimeout(onCommit, RANK_AFTER_MS, value);
    return () => clearTimeout(rest);
  }, [value, onCommit]);
  const onKeyDown = (event: KeyboardEvent): void => {
    // While an input method is composing, Enter and Tab belong to it: they pick a candidate and
    // must not rank or fill in.
    if (event.nativeEvent.isComposing) return;
    if (event.key === 'Enter') {
      event.preventDefault();
      onCommit(value);
    } else if (event.key === 'Tab' && !event.shiftKey && !value && offered) {
      // Keeps the focus in the box. With text in it, with Shift or without an offer, this branch
      // is not reached and Tab moves on as usual.
      event.preventDefault();
      onChange(suggestion.currentTarget);
    }
  };
  return (
    <label className="tg-prompt">
      <Search size={17} aria-hidden="true" />
      <input
        className={quietInputClass}
        type="text"
        autoComplete="off"
        dir="auto"
        aria-label={asks}
        placeholder={offered || asks}
        data-takes-tab={offered && !value ? '' : undefined}
        value={value}
        onChange={(event) => onChange(event.target.value)}
        onKeyDown={onKeyDown}
      />
    </label>
  );
}

/**
 * Long enough to pass over the gaps between letters. It may stand below its use, because the
 * effect runs after the module has loaded.
 */
const RANK_AFTER_MS = 250;

/**
 * Loads the catalogue for the current locale and narrows it to the wanted slugs. Null in the state
 * means that it is still being read; an empty list after that is what the gallery shows as unread.
 */
function useCatalogue(slugs: readonly string[] | undefined) {
  const { locale } = useTranslation();
  const [templates, setTemplates] = useState<readonly Template[] | null>(null);
  const [tries, setTries] = useState(1);
  // Joined to a string so that the effect compares the slugs by content. An array made anew at
  // each render would otherwise load the catalogue again and again.
  const wanted = slugs?.join();
  // biome-ignore lint/correctness/useExhaustiveDependencies: each try reads it anew.
  useEffect(() => {
    const closed = new AbortController();
    void loadTemplates(locale, closed.signal).then((found) => {
      // An answer that comes after the locale has changed or the gallery has closed is dropped, so
      // it can't overwrite a newer one.
      if (closed.signal.aborted || !found) return;
      // Keeps the catalogue's order, not that of the slugs. Slugs "deck,tea" where only deck
      // exists give deck; "tea" alone matches nothing, and then the whole catalogue is shown, as
      // it is without slugs.
      const named = found.filter(({ slug }) => wanted?.split(',').includes(slug));
      setTemplates(named.length ? named : found);
    });
    return () => closed.abort();
  }, [locale, wanted, tries]);
  return {
    templates: templates ?? [],
    isLoading: templates === null,
    again() {
      // Null brings back the loading line in place of the failure. The higher count is what makes
      // the effect run again, since locale and slugs are the same.
      setTemplates(null);
      setTries(tries + 1);
    },
  };
}
