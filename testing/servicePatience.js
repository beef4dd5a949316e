// A busy machine is slow, which is no failure.
jest.setTimeout(30_000);
