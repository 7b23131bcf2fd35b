/** Usual first names, but for those that mean a place or a thing as often. */
const FIRST_NAMES = new Set(
  `aaliyah aaron abbey abbot abbott abby abel abigail abner abraham ada adam adams addison adolf adolph adrian adriana aggie ahmed aidan aisha alameda alan
  albert alden alec alejandro alex alexa alexander alexandra alexis alf alfonso alfred alice alicia alina alison allan allen allison ally alma althea amanda
  amber ambrose amelia amelie amir amit amos amy ana anastasia anders anderson andre andrea andreas andrei andrew andy angela angelica angelina angie angus
  anika anil anita anja anke ann anna anne annette annie annika anthony antoine antoinette anton antonia antonio archer archie ariel aristotle arjun
  armstrong arnold arthur arty ash asher ashley astrid augusta ava ave axel bailey barb barbara barbie bard barnaby barney barry bart bartlett barton basil
  baxter beate beatrice beau beaufort beck becky bel bella belle ben benedick benedict benjamin benny bernard bernd berry bertha bertram bess beth betsy
  bettina betty beulah bianca bill billie billy bing bink birch birdie birgit bjorn blair blake blanche bob bobbie bobby bogart bogey bonnie borg bowie brad
  brandon bree brenda brent bret brett brewster brian brianna brit britt brittany brock brooks bruce bruno bryan buck bucky bud buffy bunny burgess burke
  burt burton butch byron caesar cal calvin cam camilla camille carey carina carl carla carlo carlos carmen carmine carol carole caroline carolyn carr
  carroll carson carsten carter carver casper cass cassandra cassie catherine cathy cecil cecilia celeste cesar chad chan chandler charles charley charlie
  charlotte che chen cher cherie chester chiara chico chloe christa christian christie christina christine christoph christopher christy chuck cinderella
  clair claire clara clare clarence clark clarke claudia claudius claus clay clem clementine cleopatra cleve cliff clint clive cobb cole colin collie conn
  connie connor constance coop cooper cora cordy corinne cornell cosmo costa courtney craig cristina crosby cully curt cynthia cyrus daffy daisy dale dalton
  damon dan dana dane daniel daniela danielle danny dante daphne dar darby darcy darwin dave david davis davy deb debbie debby deborah dee deepak del delilah
  della denise dennis denver derek derrick des desdemona dev devon dewitt dex dexter diana diane dickie diego dill dirk dix dixie doe dolly dolores dom
  dominik dominique donald donna donny donovan dora doreen dorian doris dorothy dory dotty doug douglas drake drew dudley duff duffy dusty dwight dylan
  ebenezer eddy eden edgar edith edward eileen elaine eleanor elena eli elias elijah elisa elisabeth elise elizabeth ella elle ellen elmer elsa elvis emerson
  emery emil emilia emilio emily emma emmy emory enrique eric erica erik erika erin ernest esra esther ethan ethel eugene eva evan eve evelyn ezekiel ezra
  fabian fabio fanny farah farley fatima fay felicity felipe felix fern fernando ferris fidel fielding finn fiona fleming fletch fletcher fleur flint flo
  flor flora florian foss foster fowler frances francis frank franklin franz franziska fraser frasier fred frederick frederik freedman freeman frieda fritz
  gabby gabriel gabriela gaby gael gage gail galen gar gareth garfield garland garner garnet garret garth gary gavin gene geoff george gerald gerd gertrude
  gideon gilbert giles gill gilly gina ginny giovanni giulia glen gloria goddard goldie goober grace graham gran granger gregor gregory greta griff griffin
  grove grover guido guinevere gunner gunter gunther gussie hale hank hanna hannah hannes hans hardy harmony harold harper harriet harris harrison harry hart
  harvey hassan hastings hayes hazel heath heather hector heidi heike heinz helen helena helga henrik henry herb herbert hercules herman hilary hilly hiroshi
  hodge hogan holden holger holly holmes holt homer horace horst hugh hugo hunter hurley ian ibrahim igor ike ines inga ingrid ira irene iris isaac isabel
  isabella isabelle isaiah ivan ivy jack jackie jackson jacky jacob jacqueline jade jaime jake jakob james jameson jan jana jane janet janina janine jasmin
  jasmine jason jasper javier jay jean jed jeff jefferson jeffrey jen jenna jennie jennifer jenny jens jeremiah jeremy jerry jess jesse jessica jesus jill
  jim jimmy joachim joan joanna joanne jochen jock joe joel joerg joey johan johanna johannes john johnnie johnny jonah jonas jonathan jorge jose josefine
  joseph josephine josey josh joshua josie joyce juan judah judas jude judith judy juergen julia julian juliane julie juliet julio julius justin kai kali
  kane karen karin karina karsten kat katarina katharina katharine katherine kathleen kathrin kathy katie katja katrin katrina kay kayla keith kelly kelvin
  ken kenji kennedy kenneth kenny kent kerry kevin kim kingston kip kirby kirk kitty klaus knox kris krishna kristen kristin kristina kurt kyle lacey laird
  lambert lance lancelot larissa larry lars laura laurel lauren laurence laurent lawrence layne lazarus lea leah lee lefty lena lennart leo leon leonard
  leonardo leone leonie les lester levi levy lew liam lila lilith lilly lily lin lina linda lionel lisa liza lizzie logan lora loren lorenz lorenzo lori
  lorry lotte louie louis louisa louise lowe luca lucas luce lucia lucille lucy ludwig luis luisa lukas luke lulu luther lutz lydia lynn mace mack madeleine
  madeline madge madonna mae maggie maja mal malik mamie mandy manfred manny manuel manuela mar mara marc marcel marcello marco marcus mareike margaret
  margarete marge marguerite maria marian mariana marianne marie marilyn mario marion maris marissa marjorie mark markus marlene marlin marsh marshall mart
  marta martha martin martina mary marys mason mathias mathilda matilda matt matteo matthew matthias maurice mavis max maxim maxwell maya mead meg megan
  mehmet mel melanie melissa merci merry mia micah micha michael michaela michelle mick mickey micky midge miguel mike mila mildred miller milly milo milt
  milton min mina minerva minnie miranda miriam missy mitch moe mohamed mohammed moira molly mona monica monika monroe montague monte montgomery moore morgan
  moritz morris morse mort moses moss muhammad murray myrtle nada nadia nadine nan nana nancy naomi napoleon nat natalia natalie natasha nathan neal neddy
  neha nelly nelson nestor newton nicholas nick nicky nicola nicolas nicole nikhil nikita nils nina noah nora norbert norma norman ode odell ole olga olive
  oliver olivia omar oscar osmond othello otto pablo paco paddy paige palmer pam pandora paolo parker parry pascal pat patricia patrick patsy patty paul
  paula paulie paulina pauline pavel pearce pearl pedro peg peggy penelope perry pete peter petra petunia peyton phil philip philipp philippe phoebe phyllis
  pia pierce pierre pip piper polly pooh poppy porter portia prentice priya prudence quill quincy rachel rafael rahul raj ralf ralph ramon ramona rance rand
  randall randy raphael raquel raul raven ray reagan rebecca reed reese reg regina rem rene reuben rex ricardo richard rick riley rita robert robin robinson
  rochelle rocky rodney rog roger rogers rohan roland roman romeo ronald roosevelt rory rosa roscoe rose rosemary rosie ross rosy rowan roxy rube ruben ruby
  rudolf rufus russ russell rusty ruth ryan sabine sabrina sal sally salvador sam samantha samir samira sammy samson samuel sancho sandeep sanders sandra
  sandy sanjay santiago sara sarah saskia saul saunders sawyer saxon sayers scarface scarlet scott scottie sean sebastian selina serena serge sergio seth
  shalom shannon sharon shaw shawn shay shea sheila shelley shelly shepherd sherlock sherry shirley sidney siegfried silke silva silvia sim simon simone
  sioux sissy skippy slade sloan smith sofia sofie sol solomon somerset sonia sonja sonny sophia sophie spence spencer spike stacy stafford stanley starr
  stefan stefanie steffen stella stephanie stephen sterling stern steve steven stewart stuart sue sully sumner sunita susan susanne suzanne suzette sven
  svenja sylvester sylvia taffy tait talbot tally tam tamara tammy tania tanja tanner tanya tara tate tatjana ted teddy teresa terry thaddeus thatcher theo
  theodore theresa thomas thor thorn thorpe thorsten tiff tiffany tilly tim timo timothy tina tobias toby tod toddy tom tomas tommy tony tootsie tori tracy
  travis trenton trey trina tristan troy truman tucker turner tyler tyrone ulrich ulrike ulysses una ursula ute uwe vail val vale valentine valeria valerie
  vanessa veda venus vera verena vernon veronica vic victor vijay viktor vin vincent vinny violet virge virgil viva vivian volker wade walker wally walsh
  walt walter wang ware warner warren wayne welch wells welsh werner wesley wheeler whit whitman whitney william willie willow willy wilton winslow wolfgang
  woody wright wynn xavier yank yasmin yorker yusuf yvonne zack zak zed zoe`.split(/\s+/),
);

export const isFirstName = (word: string): boolean => FIRST_NAMES.has(word.toLowerCase());
