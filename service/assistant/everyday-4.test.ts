import { testAnswers } from '../../tests/support/everyday/answers.ts';

testAnswers(4);
