// `npm test` runs a failed test a second time and lists those that needed it, since a busy machine
// can miss a moment. If you run Jest directly, you see each failure at once.
if (process.env.SECOND_GO) jest.retryTimes(1, { logErrorsBeforeRetry: true });
