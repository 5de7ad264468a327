// A legal document: as a page of its own, or inside another screen.
import { type ReactNode, useEffect } from 'react';
import { useBranding } from '../../core/account/branding.ts';
import { isLocalContext } from '../../core/host/host.ts';
import { isRtlLocale } from '../../core/words/locales.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { Blocks } from './blocks.tsx';
import { type LegalKind, resolveDoc } from './legal-docs.ts';
import './legal.css';

export function LegalScreen({ kind }: { kind: LegalKind }): ReactNode {
  const { t, locale } = useTranslation();
  const { name, domain } = useBranding();
  // Each document falls back to English by itself, so this one may be translated while the other
  // isn't. That is why the link in the footer carries a `lang` of its own.
  const doc = resolveDoc(kind, locale);
  const other = kind === 'privacy' ? 'terms' : 'privacy';
  const otherDoc = resolveDoc(other, locale);
  useEffect(() => {
    document.title = `${doc.title} · ${name}`;
  }, [doc.title, name]);
  // Only `main` is marked with the document's language; the words around it stay in the app's.
  // Sections are keyed by their heading, so two headings in one document mustn't be the same.
  return (
    <div className="lg-page">
      <div className="lg-column">
        <header>
          <a className="lg-back" href="/">
            <span aria-hidden="true">←</span>
            {isLocalContext() ? name : domain}
          </a>
        </header>
        <main {...writtenIn(doc.lang)} data-testid={`legal-${kind}`}>
          <h1>{doc.title}</h1>
          {doc.lastUpdated && <p className="lg-date">{doc.lastUpdated}</p>}
          <div className="lg-card lg-text">
            <Blocks blocks={doc.intro} />
            {doc.sections.map(({ heading, blocks }) => (
              <section key={heading}>
                <h2>{heading}</h2>
                <Blocks blocks={blocks} />
              </section>
            ))}
          </div>
        </main>
        <footer className="lg-date">
          {t('legal.seeAlso')}{' '}
          <a href={`/${other}`} lang={otherDoc.lang}>
            {otherDoc.title}
          </a>
        </footer>
      </div>
    </div>
  );
}

/**
 * The same document for use inside another screen: it leaves the tab's title alone, has no links
 * back or to the other document, and starts its headings at `h3` to fit below those of its host.
 */
export function LegalDocBody({ kind }: { kind: LegalKind }): ReactNode {
  const { locale } = useTranslation();
  const doc = resolveDoc(kind, locale);
  return (
    <article className="lg-text" {...writtenIn(doc.lang)} data-testid={`legal-${kind}`}>
      <h3>{doc.title}</h3>
      {doc.lastUpdated && <p className="lg-date">{doc.lastUpdated}</p>}
      <Blocks blocks={doc.intro} />
      {doc.sections.map(({ heading, blocks }) => (
        <section key={heading}>
          <h4>{heading}</h4>
          <Blocks blocks={blocks} />
        </section>
      ))}
    </article>
  );
}

/**
 * The kind is fixed here, so these two can be used where a component without props is wanted.
 */
export const PrivacyScreen = (): ReactNode => <LegalScreen kind="privacy" />;
export const TermsScreen = (): ReactNode => <LegalScreen kind="terms" />;

/** An English text reads from left to right in an Arabic app, too. */
export function writtenIn(lang: string): { lang: string; dir: 'ltr' | 'rtl' } {
  // The direction follows the document's language rather than the app's. "ltr" is written out as
  // well, since an element without `dir` would inherit "rtl" from the page around it.
  return { lang, dir: isRtlLocale(lang) ? 'rtl' : 'ltr' };
}
