/** First names that are usual where English is spoken, but for those that mean a place or a thing as often. */
const FIRST_NAMES = new Set(
  `aaron abbey abbot abbott abby abel abigail abner abraham adam adams addison adolf adolph aggie alameda alan albert alden alec alexander alf alfonso alfred
  alice alison allan allen ally alma althea amber ambrose amelia amos amy ana anders anderson andre andrew angelica angelina angus ann anna anne annie
  anthony antoinette antonio archer archie ariel aristotle armstrong arnold arthur arty ash asher augusta ava ave axel bailey barb barbara barbie bard
  barnaby barney barry bart bartlett barton basil baxter beatrice beau beaufort beck bel belle ben benedick benedict benjamin benny bernard berry bertha
  bertram bess beth betty beulah bill billie billy bing bink birch birdie blair blake blanche bob bobbie bobby bogart bogey bonnie borg bowie brad brandon
  bree brent bret brett brewster brian brit britt brock brooks bruce bryan buck bucky bud buffy bunny burgess burke burt burton butch byron caesar cal calvin
  cam camilla carey carl carlo carmen carmine carol carole caroline carolyn carr carroll carson carter carver casper cass cassandra cassie catherine cathy
  cecil celeste cesar chad chan chandler charles charley charlie charlotte che cher cherie chester chico chloe christian christie christine christopher
  christy chuck cinderella clair claire clare clarence clark clarke claudius claus clay clem clementine cleopatra cleve cliff clint clive cobb cole colin
  collie conn connie constance coop cooper cora cordy corinne cornell cosmo costa craig crosby cully curt cynthia cyrus daffy daisy dale dalton damon dan
  dana dane daniel danny dante daphne dar darby darcy darwin dave david davis davy deb debbie debby deborah dee del delilah della dennis denver derrick des
  desdemona dev devon dewitt dex dexter diana diane dickie diego dill dirk dix dixie doe dolly dolores dom dominique donna donny donovan dora dorian doris
  dorothy dory dotty douglas drake drew dudley duff duffy dusty dwight ebenezer eddy eden edgar edith edward elaine eleanor eli elijah elizabeth elle ellen
  elmer elvis emerson emery emily emma emmy emory eric erica erika erin ernest esther ethel eugene eve ezekiel ezra fabian fanny farley fay felicity felix
  fern ferris fidel fielding finn fleming fletch fletcher fleur flint flo flor flora foss foster fowler frances francis frank franklin franz fraser frasier
  fred frederick freedman freeman fritz gabby gabriel gaby gael gage gail galen gar gareth garfield garland garner garnet garret garth gary gene george
  gerald gertrude gideon gilbert giles gill gilly ginny glen gloria goddard goldie goober grace graham gran granger gregor gregory greta griff griffin grove
  grover guinevere gunner gunther gussie hale hank hanna hans hardy harmony harold harper harriet harris harrison harry hart harvey hastings hayes hazel
  heath heather hector helen helena henry herb herbert hercules herman hilary hilly hodge hogan holden holly holmes holt homer horace hugh hugo hunter hurley
  ike ira irene iris isaac isabel isabella isaiah ivy jack jackie jackson jacky jacob jacqueline jade jake james jameson jane janet jasmine jason jasper jay
  jean jed jeff jefferson jen jenna jennie jenny jeremiah jeremy jerry jess jesse jesus jill jim jimmy joan jock joe joel joey john johnnie johnny jonah
  jonathan jose joseph josephine josey josh joshua josie joyce juan judah judas jude judith judy julian juliet julio julius kai kali kane karen kat katharine
  katherine kathy katrina kay kelly kelvin ken kennedy kenny kent kerry kim kingston kip kirby kirk kitty knox kris krishna kyle lacey laird lambert lance
  lancelot larry lars laura laurel laurence lawrence layne lazarus lee lefty leo leon leonard leonardo leone les lester levi levy lew lila lilith lilly lily
  lin lina linda lionel liza lizzie logan lora loren lori lorry louie louis louise lowe luce lucia lucille lucy ludwig luke lulu luther lynn mace mack
  madeleine madeline madge madonna mae maggie mal mamie manny mar mara marc marcel marcello marco margaret marge marguerite maria marian marianne marie
  marilyn maris marjorie mark marlin marsh marshall mart martha martin mary marys mason matilda matt matthew mavis max maxim maxwell mead meg mel melissa
  merci merry mia micah michael mick mickey micky midge mike mildred miller milly milo milt milton min mina minerva minnie miriam missy mitch moe mohammed
  moira molly mona monica monroe montague monte montgomery moore morgan morris morse mort moses moss muhammad murray myrtle nada nan nana nancy naomi
  napoleon nat neal neddy nelly nelson nestor newton nicholas nick nicky noah norma norman ode odell ole olive oliver olivia osmond othello otto pablo paco
  paddy palmer pam pandora paolo parker parry pascal pat patricia patrick patsy patty paul paulie pauline pearce pearl pedro peg peggy penelope perry pete
  peter petunia peyton phil philip phoebe phyllis pierce pierre pip piper polly pooh poppy porter portia prentice prudence quill quincy ralph ramon rance
  rand randall randy raphael raven ray reagan reed reese reg regina rem reuben rex richard rick riley rita robert robin robinson rochelle rocky rodney rog
  roger rogers roland roman romeo ronald roosevelt rory rosa roscoe rose rosemary ross rosy rowan roxy rube ruby rufus russ russell rusty ruth sal sally
  salvador sam sammy samson samuel sancho sanders sandra sandy sarah saul saunders sawyer saxon sayers scarface scarlet scott scottie serena serge seth
  shalom sharon shaw shawn shay shea sheila shelley shelly shepherd sherlock sherry shirley sidney siegfried silva sim simon sioux sissy skippy slade sloan
  smith sofia sol solomon somerset sonny sophia spence spencer spike stafford stanley starr stella stephen sterling stern steve steven stewart stuart sue
  sully sumner susan suzanne suzette sylvester sylvia taffy tait talbot tally tam tamara tammy tanner tara tate ted teddy terry thaddeus thatcher theodore
  thomas thor thorn thorpe tiff tiffany tilly tim timothy toby tod toddy tom tommy tony tootsie tori travis trenton trey trina tristan troy truman tucker
  turner tyler tyrone ulysses una vail val vale valentine vanessa veda venus vera vernon veronica vic victor vin vincent vinny violet virge virgil viva
  vivian wade walker wally walsh walt wang ware warner warren wayne welch wells welsh wesley wheeler whit whitman whitney william willie willow willy wilton
  winslow woody wright wynn yank yorker zack zak zed`.split(/\s+/),
);

export const isFirstName = (word: string): boolean => FIRST_NAMES.has(word.toLowerCase());
