// The page script's entry point. It runs in an isolated world of shell.html.

import { connect } from "./host";
import { Reader } from "./Reader";

let reader: Reader;

connect((command) => {
    switch (command.type) {
    case "open":
        return void (reader = new Reader(command.title, command.settings));
    case "settings":
        return reader.setSettings(command.settings);
    case "go":
        return reader.go(command.place, command.ticket);
    case "turn":
        return reader.turn(command.step, command.ticket);
    case "highlightsChanged":
        return reader.fetchHighlights();
    case "anchors":
        return reader.setAnchors(command.anchors);
    case "search":
        return reader.search(command.isActive);
    case "spoken":
        return reader.markSpoken(command.text);
    case "clearSelection":
        return reader.clearSelection();
    case "caret":
        return reader.setCaret(command.caret);
    case "reveal":
        return reader.reveal(command.place);
    case "operate":
        return reader.operate(command.place);
    case "describe":
        return reader.describe(command.id, command.stretch);
    case "stepByLine":
        return reader.stepByLine(command.id, command.place, command.step, command.toEdge);
    case "writingAt":
        return reader.tellWriting(command.id, command.place);
    case "scrollTo":
        return reader.scrollTo(command.y);
    case "scrollHeight":
        return reader.setScrollHeight(command.height);
    case "snapshot":
        return reader.snapshot(command.id, command.start, command.end);
    }
});
