// Signs a line of the open document: drawn with the pointer or typed, with the name below it and the signer's word for it.
import { type PointerEvent, type ReactNode, useRef, useState } from 'react';
import { SIGN_H, SIGN_W } from '#shared/documents/signature-line.ts';
import { fitStrokes, type PenPoint, strokePath } from '#shared/draw/pen-strokes.ts';
import { leafOf } from '#shared/files/drive-path.ts';
import { NAME_MAX, SIGNATURE_CONSENT_VERSION } from '#shared/page/signature-request.ts';
import { Button } from '../../../core/kit/controls/button.tsx';
import { Segments } from '../../../core/kit/controls/segments.tsx';
import { QuietDialog, QuietPrimary, quietInputClass } from '../../../core/kit/dialogs/quiet-dialog.tsx';
import { showToast } from '../../../core/kit/notices/notices.ts';
import { createLogger } from '../../../core/log/logger.ts';
import { ask as askService } from '../../../core/service/ask.ts';
import { useProblem } from '../../../core/service/use-problem.ts';
import { useTranslation } from '../../../core/words/provider.tsx';
import { useKeyboardReturn } from '../../../editor/view/keyboard-return.ts';
import { documentTitle } from '../activity/document-title.ts';
import type { SignatureSheetProps } from './signature-tool.tsx';
import { renderTypedSignature, SCRIPT_FONT } from './typed-signature.ts';
import './signing.css';

const log = createLogger('signature');

/**
 * Signing takes two steps in a fixed order: `sign` first has the service keep a record, then hands
 * the record's id, time and document hash to the page with the mark. If the first step fails, the
 * page stays untouched. All input lives in this component's state, so switching between drawing
 * and typing loses neither the strokes nor the name.
 */
export function SignSheet({ ask, page, account, onClose }: SignatureSheetProps): ReactNode {
  const { t } = useTranslation();
  useKeyboardReturn();
  const [method, setMethod] = useState<'draw' | 'type'>('draw');
  const [name, setName] = useState(account);
  const [strokes, setStrokes] = useState<PenPoint[][]>([]);
  const [agrees, setAgrees] = useState(false);
  const [isBusy, setBusy] = useState(false);
  const [problem, setProblem] = useProblem();
  const printedName = name.trim();
  // A typed signature needs no strokes, because the name itself becomes the mark. A name of blanks
  // only is trimmed to nothing and holds back both methods.
  const isReady = agrees && printedName !== '' && (method === 'type' || strokes.length > 0) && !ask.readOnly;

  const sign = async () => {
    setBusy(true);
    setProblem('');
    try {
      // The fitted paths, not the raw strokes, are both hashed for the record and sent to the
      // page. Hashing the raw points would give a digest that the drawn line could not be checked
      // against.
      const paths = fitStrokes(strokes).map(strokePath);
      // Stays null for a drawn signature. The hash and the mark below both choose between picture
      // and paths by this value, so the two can't come to describe different marks.
      const image = method === 'type' ? await renderTypedSignature(printedName) : null;
      const record = await askService(
        'POST /signatures',
        {},
        {
          body: {
            pagePath: page.filePath,
            blockId: ask.blockId,
            printedName,
            title: ask.role || null,
            method,
            imageSha256: await sha256(image ?? JSON.stringify(paths)),
            documentSha256: ask.fingerprint,
            consent: true,
            consentVersion: SIGNATURE_CONSENT_VERSION,
          },
          noRetry: true,
        },
      );
      // The id, time and document hash written into the page come from the record, not from this
      // sheet's own values, so that page and record can be compared later.
      const { id, signedAt, documentSha256 } = record;
      // `readCopy` rebuilds this from the page as the picture's `src` or the JSON of the `d`
      // attributes, and its hash is compared with `imageSha256`. The order and spelling of the
      // paths therefore matter: the same strokes written differently would be judged "altered".
      const mark = image ? { image } : { paths };
      const isSigned = page.act(
        'applySignature',
        JSON.stringify({
          selector: ask.selector,
          id,
          signedAt,
          method,
          documentSha256,
          name: printedName,
          ...mark,
        }),
      );
      // The record exists by now, even if the page did not take the mark. The sheet therefore
      // closes with a notice that outlives it, instead of staying open, where another press would
      // ask for a second record.
      if (!isSigned)
        showToast(t('signature.left', { name: documentTitle(page.readText(), leafOf(page.filePath)) }), {
          kind: 'error',
        });
      onClose();
    } catch (error) {
      // The line is signed only once its record is kept.
      log.warn('not recorded', String(error).slice(0, 120));
      // Anything thrown above ends here, including a failed drawing of the typed name. The sheet
      // stays open with its input, and the button can be pressed again.
      setProblem(t('signature.failed'));
      setBusy(false);
    }
  };
  return (
    <QuietDialog
      title={ask.role ? t('signature.signAs', { role: ask.role }) : t('signature.sign')}
      onClose={onClose}
      testId="sign-sheet"
      footer={
        <QuietPrimary disabled={!isReady || isBusy} data-testid="sign" onClick={() => void sign()}>
          {t('signature.sign')}
        </QuietPrimary>
      }
    >
      <div className="sg-fields">
        <Segments
          name={t('signature.method')}
          options={(['draw', 'type'] as const).map((id) => ({ id, label: t(`signature.${id}`) }))}
          chosen={method}
          onChoose={(id) => setMethod(id as 'draw' | 'type')}
        />
        {method === 'draw' ? (
          <DrawingPad strokes={strokes} onChange={setStrokes} />
        ) : (
          <div className="sg-pad" style={{ fontFamily: `"${SCRIPT_FONT}", cursive` }} data-typed="">
            {printedName}
          </div>
        )}
        <input
          className={quietInputClass}
          value={name}
          maxLength={NAME_MAX}
          placeholder={t('signature.name')}
          aria-label={t('signature.name')}
          data-testid="signer-name"
          onChange={(event) => setName(event.target.value)}
        />
        <label className="sg-agree">
          <input
            type="checkbox"
            checked={agrees}
            data-testid="sign-consent"
            onChange={(event) => setAgrees(event.target.checked)}
          />
          {t('signature.consent')}
        </label>
        {problem && <p role="alert">{problem}</p>}
      </div>
    </QuietDialog>
  );
}

/**
 * Keeps only whether the pointer is down. The strokes belong to `SignSheet`, which needs them for
 * `isReady` and for signing, and every change goes up as a new array.
 */
function DrawingPad(props: { strokes: PenPoint[][]; onChange(strokes: PenPoint[][]): void }): ReactNode {
  const { strokes, onChange } = props;
  const { t } = useTranslation();
  const isDown = useRef(false);
  // Turns screen pixels into the units of the `viewBox`, so a stroke doesn't depend on how large
  // the pad is shown. On a pad 300 pixels wide that starts at 100, a `clientX` of 250 gives (250 -
  // 100) / 300, half of `SIGN_W`.
  const pointOf = ({ clientX, clientY, currentTarget }: PointerEvent): PenPoint => {
    const { left, top, width, height } = currentTarget.getBoundingClientRect();
    return { x: ((clientX - left) / width) * SIGN_W, y: ((clientY - top) / height) * SIGN_H };
  };
  return (
    <div className="sg-pad">
      <svg
        viewBox={`0 0 ${SIGN_W} ${SIGN_H}`}
        role="img"
        aria-label={t('signature.pad')}
        data-testid="sign-pad"
        onPointerDown={(event) => {
          event.preventDefault();
          // With the pointer captured, moves and the release still arrive here when it slips over
          // the edge. Without this, a release outside would leave `isDown` set, and the line would
          // go on at the next hover.
          event.currentTarget.setPointerCapture(event.pointerId);
          isDown.current = true;
          // A press begins a stroke of one point, so a mere tap already counts as a stroke for
          // `isReady`.
          onChange([...strokes, [pointOf(event)]]);
        }}
        onPointerMove={(event) => {
          // Puts a copy of the last stroke, one point longer, in its place. There is a last stroke
          // because the press that set `isDown` also added one.
          if (isDown.current) onChange([...strokes.slice(0, -1), [...strokes.at(-1)!, pointOf(event)]]);
        }}
        onPointerUp={() => {
          isDown.current = false;
        }}
        onPointerCancel={() => {
          // The browser may take the pointer away, for instance for a touch gesture. What was
          // drawn until then stays.
          isDown.current = false;
        }}
      >
        {strokes.map((stroke, at) => (
          <path key={at} d={strokePath(stroke)} />
        ))}
      </svg>
      {strokes.length > 0 && <Button onClick={() => onChange([])}>{t('signature.again')}</Button>}
    </div>
  );
}

/**
 * Gives 64 lowercase hex digits for the UTF-8 bytes of the text. `signed-copy.ts` hashes the same
 * way, and the two must stay alike, as their results are compared as strings.
 */
async function sha256(text: string): Promise<string> {
  const digest = await crypto.subtle.digest('SHA-256', new TextEncoder().encode(text));
  return new Uint8Array(digest).toHex();
}
