// On a phone, `systemLinks` handles every link before the router does.
export {};
