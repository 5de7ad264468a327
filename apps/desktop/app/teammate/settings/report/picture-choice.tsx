/*
 * Lets the person add one picture to the report, by capturing the screen or choosing a file, and
 * take it out again. Both ways go through the report hook, and the picture shown is the one in its
 * form. Where a capture yields nothing, the file chooser opens in its place.
 */
import { type ReactNode, useRef } from 'react';
import { Button } from '../../../core/kit/controls/button.tsx';
import { useTranslation } from '../../../core/words/provider.tsx';
import { nextPaint, reportCapture } from './report-picture.ts';
import type { useReport } from './use-report.ts';

/** A picture of the screen, without this sheet, or one from a file. */
export function PictureChoice({ report }: { report: ReturnType<typeof useReport> }): ReactNode {
  const { t } = useTranslation();
  const file = useRef<HTMLInputElement>(null);
  const { form, change, pick, capture } = report;

  async function take(): Promise<string | null> {
    // The hidden file input stands inside the sheet, so its nearest veil is the one to hide.
    const veil = file.current?.closest<HTMLElement>('.qd-veil');
    if (veil) veil.style.visibility = 'hidden';
    try {
      await nextPaint();
      // Without this `await` the sheet would come back before the picture is taken. `finally` also
      // brings it back when the person declines the capture.
      return await reportCapture();
    } finally {
      if (veil) veil.style.visibility = '';
    }
  }

  return (
    <div className="trp-picture">
      {form.screenshot && <img src={form.screenshot} alt={t('teammate.w3.report.picture')} />}
      <Button
        look="outline"
        testId="report-capture"
        onClick={async () => {
          if (!(await capture(take))) file.current?.click();
        }}
      >
        {t('teammate.w3.report.capture')}
      </Button>
      <Button onClick={() => file.current?.click()}>{t('teammate.w3.report.pick')}</Button>
      {form.screenshot && (
        <Button onClick={() => change({ screenshot: null })}>{t('teammate.w3.report.remove')}</Button>
      )}
      <input
        ref={file}
        type="file"
        accept="image/png,image/jpeg"
        hidden
        data-testid="report-file"
        onChange={({ target }) => {
          const [chosen] = target.files ?? [];
          // The same file can be chosen again.
          target.value = '';
          if (chosen) void pick(chosen);
        }}
      />
    </div>
  );
}
