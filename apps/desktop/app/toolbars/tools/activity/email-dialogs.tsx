// Sends the open document by mail: to anybody as a link or a file, or as a word to those who work on it.
import { type ReactNode, type Ref, useEffect, useRef, useState } from 'react';
import type { LeftOut } from '#shared/exports/export-route.ts';
import { leafOf } from '#shared/files/drive-path.ts';
import { mailProblem } from '../../../core/account/mail-problem.ts';
import { Segments } from '../../../core/kit/controls/segments.tsx';
import {
  QuietDialog,
  QuietField,
  QuietPrimary,
  quietInputClass,
} from '../../../core/kit/dialogs/quiet-dialog.tsx';
import { showConfirmOverlay, showToast } from '../../../core/kit/notices/notices.ts';
import { useUnsaved } from '../../../core/overlays/use-unsaved.ts';
import { apiFetch } from '../../../core/service/api-client.ts';
import { signOutBeganAt } from '../../../core/session/session.ts';
import { useTranslation } from '../../../core/words/provider.tsx';
import { activeWorkspace } from '../../../core/workspace/active-workspace.ts';
import { openDocUi } from '../../../editor/menus/open-doc-ui.ts';
import type { DeskPage } from '../../../editor/shell-frame/desk-page.ts';
import { useKeyboardReturn } from '../../../editor/view/keyboard-return.ts';
import { lacksOf } from '../../../exports/lacks-of.ts';
import { showsSuggestions } from '../../../exports/open-suggestions.ts';
import type { DocumentToolProps } from '../document-tools.tsx';
import { openInNextPage } from '../next-page-tool.ts';
import { documentTitle } from './document-title.ts';
import { ATTACHED, type Attached, type Mail, unsentMails } from './unsent-mails.ts';

export function EmailFileDialog(props: DocumentToolProps): ReactNode {
  return <MailDialog {...props} tool="emailFile" />;
}

export function EmailPeopleDialog(props: DocumentToolProps): ReactNode {
  return <MailDialog {...props} tool="emailCollaborators" />;
}

interface MailProps extends DocumentToolProps {
  tool: 'emailFile' | 'emailCollaborators';
}

/**
 * Builds the route for the mail and shows nothing until there has been a page id. The route also
 * tells returned mails apart, so a mail to anybody never comes back in the form for collaborators.
 */
function MailDialog(props: MailProps): ReactNode {
  /** A page that is renamed has none for a moment. The mail that is being written stays. */
  const known = useRef<string | null>(null);
  // Set during render so that a null id falls back on the last one; without it the form would
  // unmount and lose its text.
  known.current = props.doors.pageId() ?? known.current;
  const pageId = known.current;
  const to = props.tool === 'emailFile' ? 'file' : 'collaborators';
  return pageId && <MailForm {...props} route={`/pages/${encodeURIComponent(pageId)}/email/${to}`} />;
}

function MailForm(props: MailProps & { route: string }): ReactNode {
  const { page, doors, onClose, route, tool } = props;
  const { t } = useTranslation();
  useKeyboardReturn();
  // Read once at opening. A later change of the page's title then doesn't make an untouched
  // subject look written.
  const [title] = useState(() => documentTitle(page.readText(), leafOf(page.filePath)));
  // The newest unsent mail for this route, if there is one; a Set keeps the order of adding.
  const [returned] = useState(() => [...unsentMails].findLast((one) => one.route === route));
  const [mail, setMail] = useState<Mail>(
    returned?.mail ?? { to: '', subject: title, message: '', attach: 'link' },
  );
  const [isBusy, setBusy] = useState(false);
  // A ref, since send reads it after awaiting and must learn whether the form has gone meanwhile.
  const isOpen = useRef(false);
  useEffect(() => {
    isOpen.current = true;
    returned?.notice.dismiss();
    return () => {
      isOpen.current = false;
    };
  }, [returned]);
  const isWritten = mail.to !== '' || mail.message !== '' || mail.subject !== title;
  // While it is being sent, it isn't lost.
  const leaveFor = useUnsaved(isWritten && !isBusy, () =>
    showConfirmOverlay(t('activity.dropBody'), {
      title: t('activity.dropTitle'),
      confirmLabel: t('activity.drop'),
      danger: true,
    }),
  );
  const isToAnybody = tool === 'emailFile';
  const toField = useRef<HTMLInputElement>(null);
  // said is the subject and the message, the part that both kinds of mail send.
  const { to, attach, ...said } = mail;
  const forgetReturned = () => returned && unsentMails.delete(returned);
  // Leaving drops a returned mail for good; if a send is still under way and fails, giveBack
  // stores it anew.
  const leave = () => {
    forgetReturned();
    onClose();
  };
  // Keeps a mail whose sending failed after the form was closed, with a toast that has no time
  // limit and can open the form again.
  const giveBack = (why: string) => {
    forgetReturned();
    if (signOutBeganAt.get()) return;
    // May name unsent before its declaration because it runs only on a click, when the toast and
    // unsent exist.
    const open = () => {
      // Taking it out and adding it again puts it last, where the new form looks first. With
      // failed mails A and then B for one route, a click on A makes A the one that returns.
      unsentMails.delete(unsent);
      unsentMails.add(unsent);
      if (page.isOpen()) return openDocUi(tool);
      openInNextPage(tool, page.filePath);
      doors.openPage(page.filePath);
    };
    // Another mail may have failed for the same reason.
    const notice = showToast([mail.subject, why].filter(Boolean).join(': '), {
      kind: 'error',
      durationMs: Number.POSITIVE_INFINITY,
      action: { label: t('activity.openMail'), onClick: open },
    });
    // Holds the toast's handle so that the form can dismiss it; the toast therefore has to be made
    // first.
    const unsent = { route, mail, why, notice };
    unsentMails.add(unsent);
  };
  const send = async () => {
    const { addresses, unreadable } = readAddresses(to);
    // One bad entry stops the whole mail, so it doesn't go to some while another is left out.
    if (isToAnybody && unreadable) {
      showToast(t('activity.badAddress', { address: unreadable }), { kind: 'error' });
      toField.current?.focus();
      return;
    }
    // Counts different addresses, so one written twice is one person for the limit.
    const problem = isToAnybody && mailProblem(t, new Set(addresses).size);
    if (problem) {
      showToast(problem, { kind: 'error' });
      return;
    }
    setBusy(true);
    try {
      const made = isToAnybody && attach !== 'link' ? await attachmentOf(page, attach) : undefined;
      const body = { ...(isToAnybody && { to: addresses, attachment: made?.attachment }), ...said, title };
      // A mail can't be taken back, so a request that failed on the way isn't repeated by itself.
      const answer = await apiFetch<{ sent?: number } | null>('POST', route, body, { noRetry: true });
      // Thrown to share the catch below. An answer that names no number counts as sent.
      if (answer?.sent === 0) throw new NotMade(t('activity.reachesNobody'));
      const lacks = made ? lacksOf(made.leftOut) : '';
      if (lacks) showToast(t('activity.sentInPart', { lacks }), { kind: 'warning' });
      else showToast(t('activity.sent'), { kind: 'success' });
      forgetReturned();
      if (isOpen.current) onClose();
    } catch (error) {
      // Only a NotMade brings its own words to the writer; other errors, and a NotMade with no
      // message, get the general text.
      const why = (error instanceof NotMade && error.message) || t('activity.notSent');
      if (!isOpen.current) return giveBack(why);
      showToast(why, { kind: 'error' });
      setBusy(false);
    }
  };
  const field = (name: 'to' | 'subject', more: { type?: string; ref?: Ref<HTMLInputElement> } = {}) => (
    <QuietField label={t(`activity.${name}`)} htmlFor={`mail-${name}`}>
      <input
        id={`mail-${name}`}
        className={quietInputClass}
        value={mail[name]}
        data-testid={`mail-${name}`}
        onChange={(event) => setMail({ ...mail, [name]: event.target.value })}
        {...more}
      />
    </QuietField>
  );
  return (
    <QuietDialog
      title={t(isToAnybody ? 'activity.emailFile' : 'activity.emailPeople')}
      subtitle={
        returned ? (
          <span role="alert">{returned.why}</span>
        ) : (
          t(isToAnybody ? 'activity.emailFileLede' : 'activity.emailPeopleLede')
        )
      }
      onClose={() => void leaveFor(leave)}
      testId={isToAnybody ? 'email-file' : 'email-collaborators'}
      footer={
        <QuietPrimary
          disabled={isBusy || (isToAnybody && !to.trim())}
          data-testid="send-mail"
          onClick={() => void send()}
        >
          {t(isBusy && attach !== 'link' ? 'activity.making' : 'activity.send')}
        </QuietPrimary>
      }
    >
      {isToAnybody && field('to', { ref: toField, type: 'email' })}
      {field('subject')}
      <QuietField label={t('activity.message')} htmlFor="mail-message">
        <textarea
          id="mail-message"
          className={quietInputClass}
          rows={4}
          value={mail.message}
          onChange={(event) => setMail({ ...mail, message: event.target.value })}
        />
      </QuietField>
      {isToAnybody && (
        <Segments<Attached>
          name={t('activity.attach')}
          options={ATTACHED.map((id) => ({ id, label: t(`activity.attach.${id}`) }))}
          chosen={attach}
          onChoose={(next) => setMail({ ...mail, attach: next })}
        />
      )}
      {isToAnybody && attach !== 'link' && showsSuggestions(page.readText(), attach) && (
        <p role="status">{t('export.openSuggestions')}</p>
      )}
    </QuietDialog>
  );
}

/** Its message says why nothing was sent. */
class NotMade extends Error {}

async function attachmentOf(
  page: DeskPage,
  format: 'pdf' | 'docx',
): Promise<{ attachment: { filename: string; data: string }; leftOut: LeftOut }> {
  const { filePath } = page;
  // Loaded only when a file has to be made. A failure to load isn't wrapped below and so gets the
  // general text.
  const { renderPageExport } = await import('../../../exports/render-export.ts');
  const file = await renderPageExport({
    html: page.readText(),
    fileName: leafOf(filePath),
    filePath,
    format,
    workspaceId: activeWorkspace.get()?.id,
  }).catch((error) => {
    // Wrapped so that the reason for a failed export reaches the writer through send.
    throw new NotMade(error instanceof Error ? error.message : '');
  });
  const bytes = new Uint8Array(await file.blob.arrayBuffer());
  return { attachment: { filename: file.fileName, data: bytes.toBase64() }, leftOut: file.leftOut };
}

/** Also as address books write them, "Carla Diaz <carla@example.com>". The first that can't be read would get nothing. */
function readAddresses(text: string): { addresses: string[]; unreadable?: string } {
  // "Diaz, Carla <carla@example.com>; …" parts a name by a comma, and people by something else.
  const plain = text.replace(/"[^"\n]*"(?=\s*<)/g, ' ');
  // Quoted names are gone by now, so their commas can't split. One semicolon makes semicolons and
  // line breaks the only separators; otherwise commas and line breaks part people. Empty entries,
  // as after a trailing comma, are dropped.
  const entries = plain.split(plain.includes(';') ? /[;\n]+/ : /[,\n]+/).flatMap((entry) => entry.trim() || []);
  const read = entries.map((entry) => {
    const words = entry.split(/[\s,]+/).map((word) => word.replace(/^<(.*)>$/, '$1'));
    const addresses = words.filter((word) => ADDRESS.test(word));
    // A word with an @ that is no address, such as 'ben@', spoils its entry even beside a good
    // one.
    const areWhole = words.every((word) => !word.includes('@') || ADDRESS.test(word));
    return { entry, addresses, isWhole: addresses.length > 0 && areWhole && !NAMED_BEHIND.test(entry) };
  });
  const unreadable = read.find(({ isWhole }) => !isWhole)?.entry;
  // addresses may still hold those of a spoiled entry, so check unreadable first.
  return { addresses: read.flatMap(({ addresses }) => addresses), ...(unreadable && { unreadable }) };
}

/**
 * Checks the shape alone: one @ with something on both sides, no blanks or angle brackets.
 */
const ADDRESS = /^[^@\s<>]+@[^@\s<>]+$/;
/** "carla@example.com, ben": a name comes before its address. */
const NAMED_BEHIND = /@[^@,]*,[^@]*[^@\s,][^@]*$/;
