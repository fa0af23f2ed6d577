/*
 * Starts the local server from the command line, with an optional port and app folder, and prints
 * its address and the demo login.
 */
import { DEMO_LOGIN, startLocalServer } from './server';

const [port = '4380', appFolder] = process.argv.slice(2);
const onCode = (email: string, code: string) => console.log(`Code for ${email}: ${code}`);
startLocalServer({ port: Number(port), appFolder, pace: 20, onCode }).then(
  ({ address }) => {
    console.log(`Server   ${address}
Bots     say “help” to one to see what it can show
Login    ${DEMO_LOGIN.email}, password ${DEMO_LOGIN.password}`);
  },
  (error: NodeJS.ErrnoException) => {
    // A taken port gets a readable hint; other errors are printed whole.
    const taken = error.code === 'EADDRINUSE';
    console.error(
      taken ? `Port ${port} is taken: stop what listens there, or name another one.` : error,
    );
    process.exit(1);
  },
);
