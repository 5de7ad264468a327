// The English and Vietnamese words by which the time readers know a date from a name, a verb or a count.

const set = (words: string): ReadonlySet<string> => new Set(words.split(' '));
const pairs = (phrases: string): ReadonlySet<string> => new Set(phrases.split('|'));

/** Said after a time to make it approximate. */
export const ROUGH_AFTER = set('ish roughly approximately approx maybe perhaps probably thereabouts');
export const ROUGH_AFTER_PHRASES = pairs(
  'or so|or thereabouts|or something|or around then|more or less|give or take|i think|i guess|i believe|hoac tam do|gi do|hay sao do',
);
/** Approximate in any ask, whatever its language. */
export const ROUGH_PHRASES = pairs('or so|or thereabouts|more or less|give or take|some time in|sometime in');
export const ROUGH_BEFORE = set(
  'around about roughly approximately approx circa ca sometime somewhere near nearly maybe perhaps probably possibly almost',
);
export const ROUGH_WEAK = set('about near nearly maybe perhaps probably possibly almost');
/** With their accents, without which some are other words. */
export const VI_ROUGH = set('khoảng tầm chừng độ cỡ khoang tam chung');
/** What may stand between such a word and its time. */
export const LEAD_WORDS = set('in on at the of from for since last this past vao hoi luc thang nam ngay');

/** What may close an ask. */
export const CLOSERS = set('please pls plz thanks thx');

/** Words before a month that make a date of it. */
export const MONTH_CUE = set(
  'in from since until till before after during last past this next early mid late around about by through thru between to of end beginning start middle rest for each every dated',
);
/** Words after a word like "may" or "march" that show it to be no month. */
export const NOT_AFTER_MONTH = set(
  'i we you he she they it be have not also need want contain include against madness band for of on off in with the a an and my our to from or as who that which fools flowers pole wind',
);
/** Words before it that do the same. */
export const NOT_BEFORE_MONTH = set(
  'i we you he she they it this that which who to and or with a an my our your his her their protest peace wedding named called dear hi hey aunt auntie uncle',
);
/** How an ask begins: "could you send me the". */
export const ASKING = set(
  'can could would will you please pls send me get find show give need i want we us the my our see have forward share pull up open grab fetch where is are',
);
/** Before a person's name. */
export const NAME_SLOT = set(
  'mr mrs ms miss dr prof named called dear hi hey aunt auntie uncle cousin grandma',
);
export const NAME_BEFORE = set('with of by and to for about');
/** "Of" and a month after these is no person. */
export const PERIOD_PARTS = set('end beginning start middle rest first half week weekend month months');

/** Pairs before a date that is that of a picture: "photos taken". */
export const SEEN_PAIRS = pairs(
  'taken on|dated on|sent on|made on|was on|taken in|we took|i took|i sent|we sent|sent me|from on',
);

/** Words before a date. */
export const DATE_FRAME = set(
  'on from since until till before after by dated of for to between and through around about ngay hom vao tu den truoc sau',
);

/** The same in languages that write the day first. */
export const DATE_FRAME_ELSEWHERE = set(
  'vom am zum seit ab bis du le depuis del el desde dal il dos do em van op sinds z od dnia от за с',
);

/** Words after "the 20th" that make something else of it. */
export const NOT_DAY_AFTER = set(
  'century anniversary birthday floor street avenue ave st grade edition time one version draft copy place amendment district page chapter',
);

/** Words for days; the first ones are everyday words, too. */
export const DAY_WORDS: ReadonlyMap<string, number> = new Map(
  'first second third fourth fifth sixth seventh eighth ninth tenth eleventh twelfth thirteenth fourteenth fifteenth sixteenth seventeenth eighteenth nineteenth twentieth twenty-first twenty-second twenty-third twenty-fourth twenty-fifth twenty-sixth twenty-seventh twenty-eighth twenty-ninth thirtieth thirty-first'
    .split(' ')
    .map((word, at): [string, number] => [word, at + 1]),
);
export const ORD_DAY = /^(0?[1-9]|[12]\d|3[01])(?:st|nd|rd|th)?$/;
export const ORD_DAY_RANGE = /^(0?[1-9]|[12]\d|3[01])(?:st|nd|rd|th)?-(0?[1-9]|[12]\d|3[01])(?:st|nd|rd|th)?$/;

export const DECADE_WORDS: ReadonlyMap<string, number> = new Map(
  Object.entries({
    fifties: 1950,
    sixties: 1960,
    seventies: 1970,
    eighties: 1980,
    nineties: 1990,
    noughties: 2000,
    aughts: 2000,
  }),
);

/** Counts that people say; "few" and "several" are vague. */
export const NUM_WORDS: ReadonlyMap<string, number> = new Map(
  Object.entries({
    a: 1,
    an: 1,
    one: 1,
    two: 2,
    couple: 2,
    three: 3,
    few: 4,
    four: 4,
    several: 4,
    five: 5,
    six: 6,
    seven: 7,
    eight: 8,
    nine: 9,
    ten: 10,
    eleven: 11,
    twelve: 12,
    eighteen: 18,
    twenty: 20,
    half: 0.5,
  }),
);
export const EN_NUM = /^[a-z]+$/;

/** Weeks and weekends of a month; 0 is the last one. */
export const WEEK_ORD: ReadonlyMap<string, number> = new Map(
  Object.entries({
    first: 1,
    '1st': 1,
    second: 2,
    '2nd': 2,
    third: 3,
    '3rd': 3,
    fourth: 4,
    '4th': 4,
    fifth: 5,
    '5th': 5,
    last: 0,
    final: 0,
  }),
);

/** After a number of four digits, these make a count of it. */
export const COUNTED_AFTER_YEAR = set(
  'dollars dollar usd eur euros euro vnd dong pounds pesos yen words word px pixels mb kb gb bytes people users items units sqft feet miles km steps calories kcal points',
);
/** Before it, these make a number or a name of it. */
export const NAMED_BEFORE_YEAR = set(
  'img dsc dscn dscf vid mvi mov pxl gopr scan room unit apt apartment suite flight number no code pin version windows office excel route hwy highway model extension ext box zip gate',
);

/** Occasions that have a day of their own for each family. */
export const PERSONAL = set(
  'birthday birthdays bday bdays anniversary wedding weddings graduation graduations honeymoon baptism christening funeral prom',
);
export const PERSONAL_PHRASES = pairs(
  'baby shower|bridal shower|bar mitzvah|bat mitzvah|engagement party|housewarming party|sinh nhat|dam cuoi|le cuoi|ngay cuoi|tot nghiep|thoi noi|day thang|dam gio|cumpleanos|boda|anniversaire|mariage|geburtstag|hochzeit|compleanno|matrimonio|aniversario|casamento|誕生日|生日|결혼식|생일',
);
/** Papers about an occasion, which speak of no day. */
export const NOT_PERSONAL_AFTER = set('certificate license licence contract invoice dress');

/** Languages that say "before" and "the end of" after the time. */
export const POSTPOSED = set('ja ko zh zh-tw yue tr hi bn mr ta te ur hu');

/** What joins two times of one list, in the languages that are read most. */
export const JOINS = set('and or to y e et und i en и ve dan و और va の 的');
