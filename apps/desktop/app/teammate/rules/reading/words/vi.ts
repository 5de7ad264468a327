/*
 * Tells by patterns how a rule is said in Vietnamese: who may get files, whether the owner is to
 * be asked, and what limits it. The strings below hold bare alternatives that are spliced into the
 * fields of `VI`, so a word added to one of them changes each pattern built from it. The text must
 * be folded before it gets here: `wordsRe` knows only a-z, digits and the apostrophe as parts of a
 * word, so an accented letter would count as a word's edge. `ruleLanguage` tries `VI` before
 * English, so a cue here that also fits an English sentence would claim it.
 */
import { type RuleLanguage, wordSet, wordsRe } from './language.ts';

/**
 * Goes into `refuses`, `always`, `begins` and `notAName`, each time inside a group, since the bare
 * bars would otherwise split the pattern around them. In `refuses` up to six words may stand
 * between the "no" and one of these: "khong bao gio gui hop dong" matches with none between.
 */
const SEND = 'gui|chia se|dua|chuyen|cho xem|cho phep|cung cap';
/**
 * Folding makes one word of "dùng" (use) and "đừng" (don't), so "dung" is here and among the words
 * of `refuses` and `negates`, too. `refuses` spells out a shorter list instead of this one: with
 * "co" in it, a mere "khong co" (there is no) would be a refusal.
 */
const GET = 'lay|xem|nhan|co|mo|doc|tai|truy cap|dung|su dung|biet|thay';
/**
 * The first alternative that fits wins, so "xin" comes last: before "xin phep" it would end the
 * match early and leave "phep" behind. With "hoi y kien", `unasked` takes all of "khong can hoi y
 * kien toi" as one match.
 */
const ASK = 'hoi(?: y kien)?|xin phep|xin y kien|xin';
/**
 * What follows decides what "cho toi" says: "gui cho toi" is matched by `toMe`, while "cho toi
 * duyet" is left to `asks`, because `toMe` stops before a word of `APPROVE`. `role`, `nowAsk` and
 * `harmless` list their own words for the owner, so a change here doesn't reach them.
 */
const ME = 'toi|minh|tui|tao|chung toi';
/**
 * Used by `always` alone. In "Ben duoc xem hoa don bat cu luc nao" it takes "duoc xem", and only
 * because "bat cu luc nao" follows with no "|" or "=" between. "duoc phep" stands before "duoc",
 * or the verb behind "phep" would be left out of the match.
 */
const MAY = 'duoc phep|duoc|co the|co quyen';
/**
 * "xem" counts only with "truoc" or "lai", as alone it is a receiver's seeing and belongs to
 * `GET`. The same words serve opposite cues: "toi phai duyet" asks, "khi toi chua duyet" is freed.
 * "khong can toi duyet" matches `unasked` as a whole and `asks` by its tail "can toi duyet", so a
 * match of `asks` alone doesn't settle it.
 */
const APPROVE = 'duyet|dong y|cho phep|xac nhan|quyet dinh|kiem tra|xem truoc|xem lai';
/**
 * "doi" is a team, but "tuyet doi" means "absolutely", hence the lookbehind. "phong" is no team by
 * itself, as it is a person's name, too; it needs "ca" before it or "ban" behind it.
 */
const FRIENDS = 'nhom|(?<!tuyet )doi|team|dong nghiep|ca phong|phong ban|nhan vien';
/**
 * Many of these are everyday words once folded, such as "ba", which is also "three". `role`
 * therefore takes them only with an owner behind: "cho ke toan cua toi" gives "ke toan cua toi",
 * and "ba hoa don" gives nothing.
 */
const ROLES =
  'ke toan|luat su|sep|giam doc|quan ly|tro ly|thu ky|vo|chong|chu nha|kiem toan|ban|em gai|em trai|anh trai|chi gai|me|bo|ba|con';

/**
 * `freed` and `unasked` share their words and are kept apart by "ma": "ma khong can hoi" is the
 * first, "khong can hoi" the second, which is also what `freeing` says. Patterns with the "g" flag
 * are shared and remember `lastIndex` after `test` or `exec`; `search` starts from the beginning
 * each time. In `cap` the number must stay the first group: "toi da ba file moi ngay" gives "ba",
 * third in `numbers`, so 3. `folder` can never match, as an empty negative lookahead fails
 * everywhere.
 */
export const VI: RuleLanguage = {
  freed: wordsRe(
    `tu y|tu tien|(?:ma |khi |neu )?(?:khong|chua) (?:co|duoc) (?:su )?(?:phep|dong y|cho phep)(?: cua)?(?: (?:${ME}))?|(?:ma )?(?:khong|chua|ko)(?: (?:he|kip|phai|duoc|(?<=ma khong )can))? (?:${ASK})(?: (?:${ME}))?(?: (?:truoc|lai|gi))*|(?:khi|neu|luc|ma) (?:(?:${ME}) )?chua (?:duoc )?(?:(?:${ME}) )?(?:${APPROVE}|${ASK}|biet)(?: (?:${ME}))?(?: truoc)?`,
    'g',
  ),
  unasked: wordsRe(
    `(?:(?:(?<!ma )khong can(?: phai)?|khoi(?: can| phai)*|khong phai|chang can|mien|khoi phien|khong bao gio phai) (?:${ASK}|(?:cho|doi) (?:${ME}) (?:${APPROVE})|(?:(?:${ME}) )?(?:duyet|dong y|xac nhan|kiem tra))|dung(?: co)?(?: bao gio)? (?:${ASK}))(?: (?:${ME}))?(?: (?:truoc|lai|nua|gi|ve|(?:moi |truoc )?khi(?! (?:${ME}))))*`,
    'g',
  ),
  asks: wordsRe(
    `(?:${ASK}) (?:${ME})|(?:luon|phai|nho|hay|van phai|luc nao cung)(?: (?:luon|phai))? (?:${ASK})|hoi truoc|(?:cho|doi|de)(?: cho)? (?:${ME}) (?:${APPROVE})|(?:${ME})(?: (?:phai|se|can|muon|luon))+ (?:${APPROVE})|(?:${ME}) (?:${APPROVE})(?= (?:truoc|roi|moi|da)(?![a-z]))|chi [^|=]*(?:khi|neu) (?:${ME}) (?:da )?(?:${APPROVE})|bao (?:${ME}) truoc|giu lai|(?:can|phai) (?:duoc )?(?:(?:${ME}) )?(?:${APPROVE})`,
  ),
  refuses: wordsRe(
    `(?:khong bao gio|dung bao gio|dung co|dung|khong duoc|khong duoc phep|khong the|cam|ngung|ngung viec|khong ai|chang ai|khong cho|dung cho|dung de|khong nen|khong)(?: [^\\s|=,;]+){0,6}? (?:${SEND}|lay|xem|nhan|mo|doc|tai|truy cap)|giu (?:rieng|kin)|(?:giu|de)(?: [^\\s|=,;]+){1,5}? (?:rieng|rieng tu|bi mat|kin)|khoa`,
  ),
  negates: wordsRe('khong(?! (?:chi|sao|van de)|\\s*$)|dung(?! (?:lo|ngai))|cam|chang|ngung|chua'),
  always: wordsRe(
    `(?:luon(?: luon)?|luc nao cung|bao gio cung|khi nao cung)(?: (?:${MAY}|duoc|co the))? (?:${SEND}|${GET}|cho(?! (?:${ME})))|(?:${MAY})(?: (?:${GET}))?(?= [^|=]*(?:bat cu luc nao|bat ky luc nao|luc nao cung duoc|moi luc|thoai mai))|tu (?:nay|gio)(?: tro di| ve sau)?(?=[^|=]* (?:${SEND}|${GET}))|tu dong(?=[^|=]* (?:${SEND}|${GET}|duyet|tra loi))|(?:${SEND}|${GET})(?=[^|=]* tu dong)`,
  ),
  rest: wordsRe('(?:moi|cac|nhung) (?:thu|cai|file) (?:khac|con lai)|con lai|phan con lai'),
  conditions: wordsRe('(?:mien la|tru khi|cho den khi|cho toi khi|mac du)(?: [^,;|=]*)?', 'g'),
  butNot: /^(?:khong phai|tru) | thi khong$/,
  butNever: /^(?:khong bao gio|dung|khong) /,

  toMe: wordsRe(
    `(?:cho|toi|den|voi) (?:${ME})(?! (?:${APPROVE}))|(?:gui|dua) (?:${ME})|(?:^|[,;] ?)(?:${ME}) (?:khong|chua|luon|muon (?:xem|lay|co)|can(?! (?:${APPROVE}))|duoc|co the|dang)`,
  ),
  leads: wordSet('cho phep den gui dua de khi neu chi ca gom'),
  leadsUpTo: /(?<![a-z])chia se(?![a-z])[^|=]*(?<![a-z])voi(?: (?:anh|chi|em|co|chu|bac|ong|ba))?$/,
  times: /^(?:ngay|sang|trua|chieu|toi) mai$/,
  articles: wordSet('anh chi em co chu bac ong ba cau ban'),
  openers: wordSet('sao va hoac thi nay gio di sau rang la khi neu luc lan truoc ca nhung'),
  gives: wordSet(''),
  maybeLeads: wordSet('danh'),
  misleads: wordSet('ngay sang chieu toi cua tu ve do trong ten goi hoi tru ngoai o'),
  acts: wordSet(
    'duoc cu co luon luc phai can khong khoi muon hoi xin van cung se nen lay xem nhan deu chang bao tu dung chi',
  ),
  joins:
    /^\s*(?:,|&|(?:,\s*)?(?:va|hoac|hay|cung|lan|voi)(?: ca)?)(?:\s+(?:anh|chi|em|co|chu|bac|ong|ba))?\s*$/,
  you: /(?<=(?:cho|voi|gui|de) )ban(?! [a-z]+ (?:duoc|co the))(?![a-z])|^ban(?= (?:duoc|co the|luon|lay|xem|=))/g,
  they: /(?<![a-z])(?:anh ay|chi ay|co ay|ong ay|ba ay|anh ta|co ta|cau ay|em ay|ho(?! (?:so|chieu|khau|tich|kinh|ten)))(?![a-z])|(?:^|(?<=(?:cho|voi|gui) ))(?:anh|chi|em|co|chu|bac|ong|ba)(?= *(?:$|[,;|=])| (?:duoc|co the|luon|cu|khong|phai|lay|xem|nhan)(?![a-z]))/g,
  team: wordsRe(
    `(?:(?:ca|moi nguoi trong|nguoi trong|ai trong|bat cu ai trong|tat ca) )?(?:${FRIENDS})(?: (?:cua )?(?:${ME}))?`,
    'g',
  ),
  someone: wordsRe('ai do|(?:mot )?nguoi nao do', 'g'),
  anyone: wordsRe(
    '(?:bat cu |bat ky )ai|khong ai|chang ai|moi nguoi|tat ca moi nguoi|nguoi khac|nguoi la|ai(?: ca| het)?',
    'g',
  ),
  narrows:
    /^ (?:trong|o|cua|ben|phong)(?: [\w'-]+){1,4}?(?= (?:cung|deu|duoc|co the|luon|phai|can|co|khong)(?![a-z])|\s*(?:$|[,;|=]))/,
  firms: wordsRe('(?:(?:cac|moi|nhung) )?(?:khach hang|cong ty khach|doi tac|cong ty khac)', 'g'),
  role: wordsRe(
    `(?<=(?:^|[,;] |(?:cho|voi|gui|de|khi|neu|va|hoac) ))(?:${ROLES}) (?:cua )?(?:toi|minh|tui)`,
    'g',
  ),
  subject:
    /^(?:(?:tu nay|tu gio|vay|thi|va|nhung|khi|neu|moi khi|anh|chi|em|co|chu|bac|ong|ba)[ ,]+)*([a-z][\w'-]*(?: [a-z][\w'-]*){0,7}?) (?:duoc|co the|luon|phai|can|khong can|khoi|co quyen|muon|hoi|xin)(?![\w'])/,
  to: /(?<![a-z])(?:cho|voi|den)\s+(?:(?:anh|chi|em|co|chu|bac|ong|ba)\s+)?([a-z][\w'-]*)/,
  namesAreWords: true,
  subjects: /^(?:duoc|co the)(?![a-z])/,
  nobody: wordSet(
    'khong chua chang ai toi minh tui tao ban ho no anh chi em co chu bac ong ba gi moi file van cung phai se da dang deu thi la va nay do nhom doi team pic',
  ),
  notAName: wordsRe(
    `^(?:${ME}|ban|ai|no|ho|anh|chi|em|co|chu|bac|ong|ba|ay|cac|moi|nhung|tat|toan|bat|khong|dung|luon|tu|cai|nay|do|kia|khi|neu|den|phep|${GET}|${SEND}|${ASK}|${APPROVE}|hoa don|hop dong|bien lai|bang|phieu|anh|file|tai|giay|thu)`,
  ),

  plain: wordSet(
    `vyr tuyet doi toi minh tui tao chung ta ban anh chi em co chu bac ong ba ay ho no cua cho voi den tu trong o ngoai ve va hoac hay cung nua thi la ma nhe a di ngay luon deu cac nhung moi tat ca bat cu ky ai gi nao nguoi duoc co the phep quyen can phai muon hay xin hoi vui long lam on giup ho gui chia se dua chuyen lay xem nhan mo doc tai truy cap dung su thay biet khong khong dung chua chang khoi cam giu lai de bao gio truoc khi sau neu luc nay gio tro file tep tai lieu giay to ho so van ban ban sao thu muc folder thu duyet tu cho kiem tra xac nhan quyet dinh rieng bi mat kin khoa thu gi het lien quan thuoc ten goi roi van se da dang nen chi moi cu viec phien cai loai`,
  ),
  narrowsGiven: wordSet('tuyet doi'),
  everything: wordsRe(
    '(?:tat ca|moi|bat cu|bat ky|toan bo)(?: (?:cac|nhung))?(?: (?:thu|file|tep|tai lieu|giay to|ho so|gi|cai gi))|tat ca(?= *(?:$|[,;|=]|tru |ngoai ))|(?:cai|thu) gi(?: (?:ca|cung duoc))?|gi ca|moi thu',
  ),
  remarks: /^ *(?:vi|de|cho|do)(?![a-z])/,
  tells: wordSet('ve ten goi trong tu cua thuoc quan'),
  wants: wordSet('xin muon hoi can lay nhan yeu'),
  joint: /[|=@#,;/&+()]+|(?<![a-z])(?:va|hoac|cung|lan)(?![a-z])/g,
  inside: wordSet('trong o ma'),
  sources: wordSet('trong tu o muc'),
  folder: /^(?!)/,
  // Vietnamese nouns have no plural form: "hoa don" is one invoice or many. The plural lies in
  // words such as "cac" and "nhung", which `plain` already holds.
  singular: (words) => words,
  oneThing: wordsRe(
    '(?:hoa don|hop dong|bien lai|file|tai lieu|anh|bang|cai|tep) (?:nay|do|kia|ay|vua roi)|(?:mot|1) (?:hoa don|hop dong|bien lai|file|tai lieu|tam anh)',
  ),
  cap: wordsRe(
    '(?:(?:toi da|nhieu nhat|khong qua|chi) )?(\\d{1,4}|hai|ba|bon|nam|sau|bay|tam|chin|muoi)(?=(?: [a-z]+){0,3}? (?:(?:moi|mot|1|trong) ngay|/ngay|hang ngay))',
  ),
  numbers: 'mot hai ba bon nam sau bay tam chin muoi'.split(' '),
  limits: wordsRe(
    '(?:tru(?: khi| ra)?|ngoai tru|ngoai|thay vi|cho den(?: khi)?|den khi|den het|chi khi|mien la|mac du|cho toi khi|neu|khi|trong khi|trong luc|trong vong|ke tu|truoc|sau|tam thoi)(?: [^,;|=@#]*)?|(?:thang|quy|nam|tuan|ngay|mua|dip)(?: (?:nay|truoc|sau|toi|ngoai|nay|moi|vua roi|\\d+))|hom (?:nay|qua)|ngay mai|cuoi (?:tuan|thang|nam)|(?<=(?:don|dong|lai|file|lieu|to|anh|so) )(?:cu(?! (?:[|=]+ )?(?:gui|tu dong|lay|cho|chia|dua))|moi(?! (?:nhat|ngay|nguoi|khi|lan|luc|thu)))|da (?!duoc|dong y|cho)[a-z]+|(?:duoc|co the) (?:sua|xoa|ky)|(?<=(?:don|dong|lai|file|lieu|to|anh|so) )(?:rieng|lien quan)|moi nhat|trong (?:gio|luc|truong hop)(?: [^,;|=@#]*)?|gio lam viec|thinh thoang|doi khi|(?:mot|1) lan|gan day|gan nhat|cu nhat|hang (?:thang|nam|tuan|quy)|(?:duoi|tren|hon|it hon|nhieu hon|lon hon|nho hon|toi da|toi thieu|khong qua)(?: [^,;|=@#]*)?|vai|mot so|mot vai|mot it|phan lon|mot nua|dau tien|cuoi cung|(?<!w-?)(?!1099|1040)[$€£¥]?\\d[\\d.,]*(?:k|tr|trieu|m|%)?',
    'g',
  ),
  narrowing: /(?:[,;] *(?:nhung )?|(?<![a-z])nhung )chi(?= )/g,
  exceptions: wordsRe('(?:tru|ngoai tru|ngoai)(?: [^,;|=@#]*)?', 'g'),
  harmless: wordsRe(
    "vi ly do [^,|=]*|(?<=[\\d|](?: [a-z]+){0,3}? )(?:(?:moi|mot|1|trong) ngay|hang ngay)|tu (?:nay|gio)(?: tro di| ve sau)?|truoc khi (?:gui|chia se|dua)|(?:moi khi|khi|neu|luc)(?: nao)?(?: [\\w@'-]+){0,3} (?:hoi|xin|can|muon|yeu cau)(?: toi| den| xin)?|bat (?:cu|ky) (?:luc|khi) nao|(?:luc|khi) nao cung(?: duoc)?|moi luc|(?:(?:toi|minh|tui) )?dong y cho|dung quen|(?<!(?:thang|tuan|nam|quy|hom|ngay) )truoc|tu dong|lan sau",
    'g',
  ),

  breaks: /\s*(?:[,;]\s*)?(?<![a-z])(?:nhung|con|va|hoac)(?![a-z])\s*|\s*[,;]\s*/g,
  begins: new RegExp(
    `^(?:(?:thi|cu|hay|vui long|tu nay|rieng) )*(?:(?:${SEND}|hoi|giu|khoa|dung|khong|luon|tu dong|cam|cho)(?= )|(?:[a-z][\\w'-]* ){1,4}?(?:duoc|co the|luon|phai|co quyen)(?![a-z])|[a-z' -]{2,30} thi khong$)`,
  ),
  toSomebody: / cho (?!(?:toi|tui|tao|phep|xem|den|biet) )/,
  // "Cho Nhung" names somebody, and says no "but".
  leadsOn: /^(?:khi|neu|moi khi|luc|bat cu khi nao) /,
  hangs: / (?:cho|voi|chi|em|co)$/,
  freeing: 'khong can hoi',

  dismisses: /^(?:thoi khoi|khong sao)(?![a-z0-9])/,
  nowAsk: wordsRe(
    `(?:gui|dua|chuyen|lay|tim)(?: [a-z]+){0,4}? (?:cho|giup) (?:toi|tui|tao)(?! (?:${APPROVE}))|(?:gui|dua) (?:toi|tui|tao)|(?:toi|tui|tao) (?:can|muon)(?! (?:${APPROVE}|duoc))|tim|o dau|dau roi|(?:ban|anh|chi|em) co (?:the )?(?:gui|[a-z ]+ khong)$|(?<!thi )khong$`,
  ),
  wonders:
    /^(?:(?:tai|vi|lam) sao|sao(?! (?:ke|luu|y|chep|cho))|ai(?! do |.* (?:cung|thi) ))(?![a-z])|^(?:hay |giup toi )?tim [^.;!?]*.$/,
  reports: /^(?:[\w'-]+ ){1,4}?(?<!(?:neu|khi) )da (?:lay|gui|nhan|xem|mo|co)(?![a-z])/,
  nounStart:
    /^(?:hoa don|hop dong|bien lai|tai lieu|file|bao cao|thu|anh|hinh|giay)(?![a-z])(?! [a-z ]{0,20}(?:duoc|co the|luon|phai|can|khong|cu|cho)(?![a-z]))/,
  fileFrame: wordsRe('(?:file|tai lieu|hop dong|thu|van ban|giay|bao cao) (?:noi|ten|co chu|ghi|trong do)'),
};
