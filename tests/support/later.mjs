import { readFileSync } from 'node:fs';

/** Read by each process of Node that a journey starts, before all else: its clock is ahead by what the file says, in milliseconds. */

const now = Date.now.bind(Date);

Date.now = () => now() + Number(readFileSync(process.env.JOURNEY_LATER, 'utf8'));
