// On a phone the router has every link looked at by `systemLinks` before it follows it.
export {};
