// Lays out the code of the whole project.
import { ended, start } from './tools.ts';

process.exitCode = await ended(start('prettier', ['--write', '.']));
