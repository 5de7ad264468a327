// Names of people as they are typed in asks, folded: mostly in small letters, where only the name itself tells that it
// is one.

// Screens compare names, too, and have no use for the words of all languages.
const wordSet = (words: string): ReadonlySet<string> => new Set(words.split(' '));

/** English names that are no other word. */
export const EN_GIVEN = wordSet(
  'aaron abby abigail abraham ada adam adele adrian adriana agnes aidan aiden alan albert alec alejandro alex alexa alexander alexandra alexis alfred alice alicia alison allison alyssa amanda amelia amir amy ana andrea andrew andy angela angelina angie anita ann anna annabelle anne annie anthony antonio ariana arianna arthur ashley audrey austin ava avery barbara beatrice becca becky bella ben benjamin bernard bernie beth bethany betty beverly bianca billy blake bobby bonnie brad bradley brandon brenda brendan brent brett brian brianna bridget brittany bruce bryan caleb cameron camila carl carla carlos carmen carol carolina caroline carolyn carrie casey cassandra catherine cathy cecilia cesar chad charles charlie charlotte chelsea cheryl chloe chris christina christine christopher cindy claire clara claudia cody colin colleen connie connor corey courtney craig cristina crystal curtis cynthia daniel daniela danielle danny darren dave david deborah debra denise dennis derek diana diane diego dominic donald donna dora doris dorothy doug douglas dylan eddie edgar eduardo edward edwin eileen elaine eleanor elena eli elijah elizabeth ella ellen ellie emily emma eric erica erik erin ernest esther ethan eugene eva evan evelyn felicia felix fernando fiona frances francis francisco fred gabriel gabriela gabriella gary george gerald gina gloria gordon greg gregory gwen hailey hannah harold harry heather hector heidi helen henry holly howard hugo ian irene isaac isabel isabella isaiah ivan jacob jacqueline jaime jake james jamie jane janet janice jared jasmine jason javier jeff jeffrey jen jenna jennifer jenny jeremy jerry jesse jessica jill jim jimmy joan joanna joanne joe joel joey johanna john johnny jon jonas jonathan jordan jorge jose joseph josh joshua joyce juan juanita judith judy julia julian juliana julie juliet justin kaitlyn karen karl kate katherine kathleen kathryn kathy katie kayla keith kelly ken kenneth kevin kim kimberly kristen kristin kyle lara larry laura lauren laurie leah lena leo leon leonard leslie levi liam linda lindsay lisa logan lois lori lorraine louis louise lucas lucia lucy luis luke lydia madeline madison maggie malcolm manuel marc marcia marco marcus margaret maria marie marilyn mario marissa marjorie marlene martha martin marvin mary mateo matthew maureen maurice max maya megan melanie melinda melissa mia michael michele michelle miguel mike miranda miriam mitchell molly monica morgan nadia nancy naomi natalie natasha nate nathan nathaniel neil nicholas nicole nina noah nora norma norman oliver olivia omar oscar pablo pamela patricia patrick paul paula pauline pedro peggy peter philip phoebe phyllis priya rachel rafael ralph ramon randy raymond rebecca renee ricardo richard rick ricky rita roberta roberto rodney roger roland ronald ronnie rosa rosemary ross roxanne roy russell ruth ryan sabrina sally sam samantha samuel sandra sara sarah scott sean sebastian sergio seth shane shannon sharon sheila shirley simon sofia sonia sophia sophie stacey stacy stanley stella stephanie stephen steve steven stuart susan suzanne sylvia tamara tammy tanya tara taylor ted teresa terry theresa thomas tiffany tim timothy tina todd tom tommy toni tracy travis trevor tristan troy tyler valerie vanessa vera veronica vicki vicky victor victoria vincent virginia vivian walter wanda wayne wendy wesley whitney william xavier yolanda yvonne zach zachary zoe',
);

/** Names that are also other words. */
export const EN_WORD_NAMES = wordSet(
  'amber angel april art august autumn bill bob brook candy carter chance charity chase chuck clay cliff cooper daisy dale dawn dean dick don drew earl eve faith frank gene ginger glen grace grant guy hazel heath hope hunter iris ivy jack jade jasper jean jewel joy june kay lane lee lily mark marsh mason may melody mercy miles nick norm olive opal page pat patience patty pearl penny pierce pierre ray reed rich rob robin rocky rod ron rose ruby rusty sandy savannah skip sky star stew sue summer tony van vera violet wade ward will willow woody',
);
/** Those of them that are mostly names, also where nothing announces one. */
export const EN_NAME_NO_CUE_OK = wordSet('bob jack lily nick ruby tony');

/**
 * Folded syllables, without accents and in small letters. Entries are parted by exactly one space,
 * since the split would turn a doubled one into an empty entry. Several, such as "nguyen", "hoang"
 * and "le", are in `VN_GIVEN` too, so a hit here doesn't rule out a given name.
 */
export const VN_FAMILY = wordSet(
  'nguyen tran le pham hoang huynh phan vu vo dang bui do ho ngo duong ly dinh trinh doan luong mai truong lam phung to quach ta thai',
);
/**
 * Except for "huu" and "cong", these are all in `VN_GIVEN` as well, and "dinh" is in all three
 * Vietnamese lists. Membership alone can't tell which part of a name a word is; its place among
 * its neighbours has to.
 */
export const VN_MIDDLE = wordSet(
  'van thi duc huu minh ngoc quang thanh xuan hong kim gia bao anh quoc cong dinh trong nhat khanh',
);
/**
 * Folding makes many of these look like everyday words: "the", "an", "my", "long", "man".
 * `askedPeople` therefore drops an entry that is also an English word unless a Vietnamese cue
 * stands before it or an English list has it too. "Kim" is in `EN_GIVEN` as well, so where it is
 * kept after "from" it gets no `vnGiven`, but after "của" it does. A word added here also widens
 * `isGivenName`, and with it the greetings that `addresseesOf` accepts.
 */
export const VN_GIVEN = wordSet(
  'an anh bao bich binh cam chau chi chien cuong dat diem diep dieu dinh dong duc dung duy duyen gia giang ha hai han hang hanh hao hien hiep hieu hoa hoan hoang hoc hong hue hung huong huy huyen khai khang khanh khiem khoa khoi khue kien kiet kieu kim ky lam lan lanh le lien linh loan loc loi long luan luc luong ly mai man manh mi mien minh my nam nga ngan nghia ngoc nguyen nguyet nhan nhat nhi nhu nhung nu oanh phat phi phong phu phuc phung phuoc phuong quan quang quoc quy quyen quyet quynh sang son suong tai tam tan thach thai thang thanh thao the thi thien thinh tho thoa thoai thom thu thuan thuc thuy thuong tien tin tinh toan trang tram tri trinh trong truc trung truong tu tuan tung tuyen tuyet uyen van vi viet vinh vu vuong vy xuan yen',
);

/**
 * Compares exactly, so the caller folds the word first: "anna" is found and "Anna" isn't. A hit
 * means that the word can be a name, not that it is one here: "will", "may" and "the" all pass.
 * That is why `addresseesOf` also checks `NOT_RECIPIENT`. Surnames count only if they are given
 * names too, so "nguyen" passes and "pham" doesn't.
 */
export function isGivenName(word: string): boolean {
  return EN_GIVEN.has(word) || EN_WORD_NAMES.has(word) || VN_GIVEN.has(word);
}

/**
 * Says nothing of whether the ask is Vietnamese: "kim" and "van" pass here and are in the English
 * lists too. It needs a folded word, as "Linh" with its capital is no entry.
 */
export function isVnGivenName(word: string): boolean {
  return VN_GIVEN.has(word);
}

/**
 * Takes one folded syllable at a time. A full name such as "pham linh" matches nothing, while
 * "pham" alone does. A word can pass both this and `isVnGivenName`, as "hoang" does, so the order
 * in which a caller asks the two decides how such a word is read.
 */
export function isVnSurname(word: string): boolean {
  return VN_FAMILY.has(word);
}
