import { Type } from '@sinclair/typebox';
import type { Static, TSchema } from '@sinclair/typebox';
import { TypeCompiler } from '@sinclair/typebox/compiler';
import { Value } from '@sinclair/typebox/value';
import type { FastifySchemaCompiler, FastifyTypeProvider } from 'fastify';

import { badInput } from '../refusal';

declare module '@sinclair/typebox' {
  interface SchemaOptions {
    /** The message for the user if this field is invalid. */
    problem?: string;
  }
}

/** Gives handlers the types of their call's schemas. */
export interface SchemaTypes extends FastifyTypeProvider {
  validator: this['schema'] extends TSchema ? Static<this['schema']> : unknown;
  serializer: unknown;
}

const GENERAL_PROBLEM = 'Revisa los datos e inténtalo nuevamente.';

/**
 * Removes fields that aren't in the schema, so that no handler can use one by accident. Only values
 * from the address are converted, since a JSON body already has numbers and booleans.
 */
export const compileSchema: FastifySchemaCompiler<TSchema> = ({
  schema,
  httpPart,
  method,
  url,
}) => {
  const checker = TypeCompiler.Compile(schema);
  return (input: unknown) => {
    const value = Value.Clean(schema, httpPart === 'body' ? input : Value.Convert(schema, input));
    if (checker.Check(value)) return { value };
    const first = checker.Errors(value).First();
    if (httpPart === 'body') logInvalid(`${method} ${url}`, fieldAt(first?.path, schema));
    const problem = first?.schema.problem;
    return { error: badInput(typeof problem === 'string' ? problem : GENERAL_PROBLEM) };
  };
};

/** The field of the body that contains this path. The rest of the path may be the caller's text. */
const fieldAt = (path = '', schema: TSchema): string | undefined =>
  Object.keys(schema.properties ?? {}).find((name) => name === path.split('/')[1]);

const LOG_AGAIN_MS = 60 * 60_000;
const loggedAt = new Map<string, number>();

/** Logs each field of a call once an hour, since anybody can send invalid bodies. */
function logInvalid(call: string, field = 'the whole body'): void {
  const text = `Invalid input for ${call}: ${field}`;
  const now = performance.now();
  if (now - (loggedAt.get(text) ?? -Infinity) < LOG_AGAIN_MS) return;
  loggedAt.set(text, now);
  console.warn(text);
}

export const Id = Type.String({ minLength: 1, maxLength: 100 });
/** A text that the service compares or reads, such as a code or a time, and that may be empty. */
export const Word = Type.String({ maxLength: 1000 });
export const Latitude = Type.Number({ minimum: -90, maximum: 90 });
export const Longitude = Type.Number({ minimum: -180, maximum: 180 });
/** One of these words or numbers. */
export const OneOf = <const T extends string | number>(...values: T[]) =>
  Type.Union(values.map((value) => Type.Literal(value)));
export const OptionalNumber = Type.Optional(Type.Union([Type.Number(), Type.Null()]));

/**
 * Text with at least `least` characters, not counting the spaces around it. The handler trims it.
 */
export const Text = (least: number, most: number, problem?: string) =>
  Type.String({
    pattern: least < 2 ? '\\S' : `\\S[\\s\\S]{${least - 2},}\\S`,
    maxLength: most,
    problem,
  });
