// What the result card shows. The stage moves it, and inks the words that matched.
import type { ReactNode, Ref } from 'react';
import type { HeroContent } from './build-hero.ts';
import type { Run } from './excerpt.ts';
import type { Line } from './lines.ts';

/**
 * FirstBox passes its whole set of element refs here; these are the ones the card needs.
 */
export interface HeroParts {
  hero: Ref<HTMLDivElement>;
  heroFace: Ref<HTMLDivElement>;
  heroBg: Ref<HTMLDivElement>;
  heroInfo: Ref<HTMLDivElement>;
  heroShadow: Ref<HTMLDivElement>;
  media: Ref<HTMLDivElement>;
}

export interface HeroViewProps {
  parts: HeroParts;
  /** Null while the box is read in. */
  content: HeroContent | null;
  /** Rises with each result. */
  shown: number;
  /**
   * Turns a line into words in the person's language, numbers included.
   */
  say(line: Line): string;
}

/**
 * The frame stays on the page without content too, so the stage's refs keep pointing at the same
 * elements from one result to the next. What lies inside comes and goes. The key on Media rises
 * with each result and makes its elements anew, so nothing the stage has set on the old ones
 * carries over.
 */
export function HeroView({ parts, content, shown, say }: HeroViewProps): ReactNode {
  return (
    <div ref={parts.hero} className="tmb-hero" data-testid="tmb-hero">
      <div ref={parts.heroShadow} className="tmb-hshadow" />
      <div ref={parts.heroFace} className="tmb-hface">
        <div ref={parts.heroBg} className="tmb-hbg" />
        <div ref={parts.media} className="tmb-media" data-kind={content?.kind} data-aspect={content?.aspect}>
          {content && <Media key={shown} {...content} />}
        </div>
        <div ref={parts.heroInfo} className="tmb-hinfo">
          {content && <Words content={content} say={say} />}
        </div>
      </div>
    </div>
  );
}

/**
 * A text shows its excerpt as a page; without one it shows what was seen in the file, and with
 * that empty too, its name. The frames of a film carry their place and their second as data, and
 * the second is also their key, so no two frames may share one.
 */
function Media({ kind, picture, grey, frames, excerpt, name, seen }: HeroContent): ReactNode {
  return (
    <>
      <div className="tmb-mz">
        {frames.map(({ url, at }, place) => (
          <img key={at} data-f={place} data-at={at} src={url} alt="" />
        ))}
        {picture && <img src={picture} alt="" />}
        {kind === 'text' && (
          <div className="tmb-pg">
            <p dir="auto">{excerpt ? excerpt.map((run, at) => <PageRun key={at} {...run} />) : seen || name}</p>
          </div>
        )}
      </div>
      {frames.length > 0 && (
        <>
          <span className="time" />
          <span className="tmb-scrub">
            <i />
          </span>
        </>
      )}
      {grey && <img className="grey" src={grey} alt="" />}
    </>
  );
}

/** Each word has a bar of its own, for a line may end between two. */
function PageRun({ text, inked }: Run): ReactNode {
  // Text that did not match needs no elements of its own.
  if (!inked) return text;
  // The brackets in the pattern keep the gaps in the list: "one cat" becomes "one", " " and "cat".
  // Words get a span, while gaps go back as bare text, where the line can break.
  return text.split(/(\s+)/).map((word, at) =>
    word.trim() ? (
      <span key={at} className="w">
        {word}
      </span>
    ) : (
      word
    ),
  );
}

/**
 * The line is either finished text, shown as it is, or a key that say puts into words. The excerpt
 * is left out for texts, since Media already shows it on the page.
 */
function Words({ content, say }: { content: HeroContent; say(line: Line): string }): ReactNode {
  const { name, folder, line, excerpt, kind } = content;
  return (
    <>
      <p className="where" dir="auto">
        {folder}
      </p>
      <h2 dir="auto">{name}</h2>
      <p className="why" dir="auto">
        {typeof line === 'string' ? line : say(line)}
      </p>
      {excerpt && kind !== 'text' && (
        <p className="said" dir="auto">
          {excerpt.map(({ text, inked }, at) => (inked ? <mark key={at}>{text}</mark> : text))}
        </p>
      )}
    </>
  );
}
