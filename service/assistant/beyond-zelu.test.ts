import { testSentences } from '../../tests/support/everyday/answers.ts';
import { SENTENCES } from '../../tests/support/everyday/sentences/beyond-zelu.ts';

testSentences('what nobody here can do', SENTENCES);
