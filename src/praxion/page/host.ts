// The line to EpubRenderer. It exists only in this script's isolated world.

import type { Command, Questions, Report } from "./protocol";

interface Bridge {
    commanded: { connect(handler: (json: string) => void): void };
    report(json: string): void;
}

declare const qt: { webChannelTransport: unknown };
declare const QWebChannel: new (transport: unknown, ready: (channel: { objects: { bridge: Bridge } }) => void) => void;

let bridge: Bridge;
let lastQuestion = 0;
const unanswered = new Map<number, (value: never) => void>();

export function connect(obey: (command: Command) => void): void {
    new QWebChannel(qt.webChannelTransport, (channel) => {
        bridge = channel.objects.bridge;
        bridge.commanded.connect((json) => {
            const command: Command = JSON.parse(json);
            if (command.type !== "answer") return obey(command);
            unanswered.get(command.id)?.(command.value as never);
            unanswered.delete(command.id);
        });
        bridge.report(JSON.stringify({ type: "ready" }));
    });
}

export function report(message: Report): void {
    bridge.report(JSON.stringify(message));
}

export function ask<K extends keyof Questions>(type: K, given: Questions[K]["given"]): Promise<Questions[K]["answer"]> {
    return new Promise((resolve) => {
        unanswered.set(++lastQuestion, resolve);
        bridge.report(JSON.stringify({ type, id: lastQuestion, ...given }));
    });
}
