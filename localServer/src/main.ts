import { DEMO_LOGIN, startLocalServer } from './server';

const [port = '4380', appFolder] = process.argv.slice(2);
startLocalServer({ port: Number(port), appFolder }).then(
  ({ address }) => {
    console.log(`Server   ${address}`);
    console.log(`Login    ${DEMO_LOGIN.email}, password ${DEMO_LOGIN.password}`);
  },
  (error: NodeJS.ErrnoException) => {
    const taken = error.code === 'EADDRINUSE';
    console.error(
      taken ? `Port ${port} is taken: stop what listens there, or name another one.` : error,
    );
    process.exit(1);
  },
);
